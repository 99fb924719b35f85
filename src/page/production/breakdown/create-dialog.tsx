import { useState } from 'react'
import { event, type Modals, view } from '#page/core'
import { modalTitleId, UiDialogContent, UiSelect, UiTextField } from '#page/kit'

/** Something that a scene needs without a word for it. */
export const CreateDialog = view<{ info: Modals['breakdown-create-tagging'] }>(
  'production/create-dialog',
  ({ info }, { subscribe, dispatch, translate }) => {
    const [name, setName] = useState(info.name)
    const [asked, setCategory] = useState(info.categoryId)
    const categories = subscribe('offered-breakdown-tags')
    const categoryId = categories.find(({ id }) => id === asked)?.id
    const create = () => {
      if (!name.trim() || categoryId === undefined) return
      dispatch(event('close-modal'))
      dispatch(event('create-scene-tagging', { sceneId: info.sceneId, name, categoryId }))
    }
    const category = translate('breakdown.category', 'Category')
    return (
      <UiDialogContent
        className="tw:max-w-110"
        titleId={modalTitleId}
        title={translate('breakdown.create', 'Create element')}
        bodyClassName="tw:grid tw:gap-2"
        buttons={[
          { label: translate('dialog.cancel', 'Cancel'), event: event('close-modal') },
          {
            label: translate('breakdown.create-button', 'Create'),
            disabled: !name.trim() || categoryId === undefined,
            onClick: create,
          },
        ]}
      >
        <UiTextField
          autoFocus
          label={translate('breakdown.tagging-title', 'Title')}
          placeholder={translate('breakdown.title-here', 'Element name…')}
          value={name}
          onChange={(text) => setName(String(text ?? ''))}
          onKeyDown={(keyEvent) => {
            if (keyEvent.key !== 'Enter' || keyEvent.nativeEvent.isComposing) return
            keyEvent.preventDefault()
            create()
          }}
        />
        <span className="tw:pt-2 tw:font-medium">{category}</span>
        <UiSelect
          className="tw:w-full"
          aria-label={category}
          placeholder={translate('breakdown.select-category', 'Select category')}
          value={categoryId}
          options={categories.map(({ id, label, color }) => ({ value: id, label, color }))}
          onChange={setCategory}
        />
      </UiDialogContent>
    )
  },
)
