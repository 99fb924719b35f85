/*
 * Shows avatars, stacks of people and two pickers, all fed from two small constant lists. The
 * avatars and stacks only read the lists. The pickers keep a set of chosen ids in state and differ
 * in how they change it: one toggles any number of people, the other holds one beat at most.
 */
import { useState } from 'react'
import { view } from '#page/core'
import {
  Avatar,
  AvatarFallback,
  AvatarGroup,
  AvatarGroupCount,
  UiAccountAvatar,
  UiBeatPicker,
  UiCollaboratorStack,
  UiCompactPickList,
} from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * Colours are matched to names by position, so a sixth name would need a sixth colour or get
 * undefined. Ids are the positions as strings, '0' to '4'.
 */
const people = ['Ida Brandt', 'Samuel Okafor', 'Noor Haddad', 'Jon Vik', 'Mia Chen'].map((name, index) => ({
  id: String(index),
  name,
  color: ['purple', 'magenta', 'teal', 'brown', 'blue'][index],
}))

const beats = ['The tide stays out', 'Ines walks', 'The bell'].map((title, index) => ({ id: String(index), title }))

/**
 * The list reports every press the same way, so the handler itself decides: an id already in the
 * set is taken out, any other is added. It starts with '1', the second person.
 */
const Assign = view('kit/assign', () => {
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set(['1']))
  return (
    <UiCompactPickList
      people={people}
      selectedIds={chosen}
      onEscape={() => undefined}
      onSelect={(id) =>
        setChosen(new Set(chosen.has(id) ? [...chosen].filter((other) => other !== id) : [...chosen, id]))
      }
    />
  )
})

/**
 * Adding replaces the whole set, which keeps it at one id, and removing can therefore empty it
 * without asking which.
 */
const Beat = view('kit/beat', () => {
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  return (
    <div className="tw:w-80 tw:max-w-full">
      <UiBeatPicker
        single
        items={beats}
        selection={chosen}
        onAdd={(id) => setChosen(new Set([id]))}
        onRemove={() => setChosen(new Set())}
      />
    </div>
  )
})

/**
 * The samples pick people by index up to 3 with `!`, so the list must keep at least four entries.
 * The stacks get five people against a `max` of 3 or 2, and one gets just two people and no limit.
 */
export const People = () => (
  <Section title="People">
    <Sample name="Sizes">
      {(['xs', 'sm', 'default', 'lg'] as const).map((size) => (
        <UiAccountAvatar key={size} size={size} account={people[0]!} />
      ))}
    </Sample>
    <Sample name="There, away, without a colour, the assistant">
      <UiAccountAvatar account={{ ...people[1]!, online: true }} />
      <UiAccountAvatar account={{ ...people[2]!, online: false }} />
      <UiAccountAvatar account={people[3]!} noColor />
      <UiAccountAvatar account={{ id: 'XmvwAP', name: 'Assistant' }} />
      <UiAccountAvatar account={{ email: 'reader@example.org' }} />
    </Sample>
    <Sample name="Several">
      <UiCollaboratorStack people={people} max={3} />
      <UiCollaboratorStack people={people.slice(0, 2)} />
      <UiCollaboratorStack people={people} max={2} count size="default" />
      <AvatarGroup>
        <Avatar size="lg">
          <AvatarFallback>A</AvatarFallback>
        </Avatar>
        <AvatarGroupCount>+ 7</AvatarGroupCount>
      </AvatarGroup>
    </Sample>
    <Sample name="Whom it is given to">
      <Assign />
    </Sample>
    <Sample name="One beat">
      <Beat />
    </Sample>
  </Section>
)
