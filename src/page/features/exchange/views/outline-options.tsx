/*
 * Shows the choices for exporting an outline: file format, presets, and a group of checkboxes for
 * each section the document has. OutlineOptions gets the sections from outlineSections and hands
 * each one to a Section, which works out its ticks from the document and the export options. These
 * views keep no state of their own. They read 'export-options', and each click sends a
 * change-export-options event that carries only the options to change.
 */
import type { OutlineField, OutlineSection } from '#domain/exchange'
import { event, type Translate, view } from '#page/core'
import { SettingsRow, UiCheckbox, UiKitButton, UiToggleGroup } from '#page/kit'
import { isPlanned, knownFields, outlineChoice, outlinePresets, outlineSections } from '../outline'
import type { ExportOptions } from '../types'

const sectionLabels = (translate: Translate): Record<OutlineSection, string> => ({
  beats: translate('outline.beats', 'Beats'),
  scenes: translate('outline.scenes', 'Scenes'),
  characters: translate('outline.characters', 'Characters'),
  storylines: translate('outline.storylines', 'Storylines'),
  locations: translate('outline.locations', 'Locations'),
})

/**
 * Scenes call two of the shared fields by other names: their title is the slugline and their
 * description is a preview. Labels for all fields are built here, though a section shows only
 * those that knownFields returns for it.
 */
const fieldLabels = (translate: Translate, section: OutlineSection): Record<OutlineField, string> => ({
  title:
    section === 'scenes'
      ? translate('outline.show-slugline', 'Show slugline')
      : translate('outline.show-title', 'Show title'),
  description:
    section === 'scenes'
      ? translate('outline.show-preview', 'Show preview')
      : translate('outline.show-description', 'Show description'),
  'storyline-colors': translate('outline.show-storylines', 'Show storyline colors'),
  characters: translate('outline.show-characters', "Show characters' names"),
  'character-colors': translate('outline.show-character-colors', "Show characters' colors"),
  locations: translate('outline.show-locations', 'Show locations'),
  'page-count': translate('outline.show-length', 'Show page count (1/8s)'),
  'page-number': translate('outline.show-page', 'Show page number'),
})

/** A part of the outline: whole, in some of its facts, or not at all. */
const Section = view<{ section: OutlineSection }>('exchange/section', (props, context) => {
  const { section } = props
  const { subscribe, dispatch, translate } = context
  const document = subscribe('document')
  const choice = outlineChoice(document, subscribe('export-options'))
  const all = knownFields(document, section)
  // Filtering the known fields, rather than taking the choice as it is, keeps them in the order of
  // knownFields and drops chosen fields that this document doesn't offer. The lengths compared
  // below depend on that. A section missing from the choice counts as having nothing chosen.
  const chosen = all.filter((field) => choice[section]?.includes(field))
  const labels = fieldLabels(translate, section)
  // The event carries the outline as a whole, so the other sections are spread in again. Without
  // them, changing one section would send a choice that lacks the rest.
  const change = (fields: readonly OutlineField[]) =>
    dispatch(event('change-export-options', { outline: { ...choice, [section]: fields } }))
  // The upper box has three states. With four known fields, four chosen is ticked, two is mixed
  // and none is empty. A click on an empty or mixed box chooses all four; only a click on a full
  // one clears them. The single fields show while at least one is chosen, so unticking the last
  // one also folds the list. Each field's change is rebuilt from all known fields: with a, b, c
  // known and a chosen, ticking c gives a, c in that order.
  return (
    <div>
      <UiCheckbox
        id={`treatment-export-${section}-all`}
        label={sectionLabels(translate)[section]}
        checked={chosen.length > 0}
        mixed={chosen.length > 0 && chosen.length < all.length}
        onChange={() => change(chosen.length < all.length ? all : [])}
      />
      {chosen.length > 0 && (
        <div
          id={`treatment-export-${section}-options`}
          className="tw:grid tw:grid-cols-2 tw:gap-x-4 tw:gap-y-2 tw:pt-2 tw:pl-6 tw:phone:grid-cols-1"
        >
          {all.map((field) => (
            <UiCheckbox
              key={field}
              label={labels[field]}
              checked={chosen.includes(field)}
              onChange={(on) => change(all.filter((own) => (own === field ? on : chosen.includes(own))))}
            />
          ))}
        </div>
      )}
    </div>
  )
})

/** What the story is, told in short: how much of it, and what of each part. */
export const OutlineOptions = view('exchange/outline-options', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const document = subscribe('document')
  const { outlineFormat = 'pdf', inboxBeats } = subscribe('export-options')
  const change = (changes: ExportOptions) => dispatch(event('change-export-options', changes))
  const sections = outlineSections(document)
  // These keys also index outlinePresets, so a preset offered here needs an entry of the same name
  // there. The buttons follow the order written here.
  const presets = {
    treatment: translate('outline.treatment', 'Treatment preset'),
    outline: translate('outline.outline', 'Outline preset'),
    'basic-outline': translate('outline.basic', 'Basic Outline preset'),
  }
  // Format and presets show only for a document that isPlanned accepts. A preset replaces the
  // choice for the whole outline, not for one section. The box for inbox beats depends on beats
  // being among the sections, and an unset option shows as unticked.
  return (
    <>
      {isPlanned(document) && (
        <div>
          <SettingsRow label={translate('outline.format', 'Export format')}>
            <UiToggleGroup
              aria-label={translate('outline.format', 'Export format')}
              value={outlineFormat}
              onChange={(format) => change({ outlineFormat: format })}
              items={[
                { value: 'pdf', label: translate('export.pdf', 'PDF') },
                { value: 'text', label: translate('export.fountain-text', 'Fountain/Text') },
              ]}
            />
          </SettingsRow>
          <div className="tw:flex tw:flex-wrap tw:gap-2 tw:pt-2">
            {(Object.keys(presets) as (keyof typeof presets)[]).map((preset) => (
              <UiKitButton
                key={preset}
                variant="outline"
                size="sm"
                label={presets[preset]}
                onClick={() => change({ outline: outlinePresets[preset] })}
              />
            ))}
          </div>
        </div>
      )}
      {sections.length === 0 && (
        <p className="tw:text-muted-foreground">
          {translate('outline.empty', 'An outline lists the scenes of a script. This one has none yet.')}
        </p>
      )}
      {sections.map((section) => (
        <Section key={section} section={section} />
      ))}
      {sections.includes('beats') && (
        <UiCheckbox
          label={translate('outline.inbox', 'Export inbox beats')}
          checked={inboxBeats === true}
          onChange={(checked) => change({ inboxBeats: checked })}
        />
      )}
    </>
  )
})
