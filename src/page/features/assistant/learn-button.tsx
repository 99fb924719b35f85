/*
 * Offers a video through a quiet button, and hands the saving of the user setting along as `next`.
 */
import { event, saveSetting, setting, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** For whoever writes prose and hasn't seen yet what the assistant is for. */
export const LearnButton = view('assistant/learn-button', (_props, { subscribe, translate }) => {
  const seen = setting('skills', 'learn-about-ai')
  const title = translate('assistant.learn', 'Learn about AI')
  // Only an exact `true` hides the button, so a setting without a saved value still shows it.
  return subscribe('user-setting', seen) === true ? null : (
    <UiKitButton
      size="sm"
      variant="quiet"
      icon="phosphor/magic-wand"
      iconSize={14}
      className="tw:[&>svg]:text-(--orange-50)"
      label={title}
      event={event('videos/start', { key: 'learn-about-ai', title, next: saveSetting(seen, true) })}
    />
  )
})
