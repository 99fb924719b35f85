import { useRef, useState } from 'react'
import { view } from '#page/core'
import { leaveField, UiTextField, type UiTextFieldProps, untilLeft, useTyping } from '#page/kit'
import type { Reader } from './readers'

interface ReadFieldProps
  extends Pick<UiTextFieldProps, 'id' | 'label' | 'placeholder' | 'disabled' | 'autoFocus' | 'className'> {
  /** The value as it is typed. */
  text: string
  read: Reader
  save: (value: string | number | undefined) => void
}

/** A line for a value that has a form of its own. What can't be read changes nothing and stays there, with the reason. */
export const ReadField = view<ReadFieldProps>('production/read-field', (props, { translate }) => {
  const { text, read, save, ...field } = props
  const [problem, setProblem] = useState<string>()
  /** The same as before, in other words. */
  const isSame = useRef(false)
  const finish = (typed: string) => {
    const result = read(typed, translate)
    setProblem('problem' in result ? result.problem : undefined)
    if ('problem' in result) return
    const before = read(text, translate)
    isSame.current = !('problem' in before) && before.value === result.value
    if (!isSame.current) save(result.value)
  }
  const typing = useTyping(text, finish, untilLeft, 'value')
  return (
    <UiTextField
      {...field}
      value={typing.value}
      error={typing.value === text ? undefined : problem}
      autoComplete="off"
      onKeyDown={leaveField}
      onChange={(typed) => {
        isSame.current = false
        typing.onChange(String(typed ?? ''))
      }}
      onBlur={() => {
        typing.onBlur()
        if (isSame.current) typing.forget()
      }}
    />
  )
})
