import type { Call, Upload } from '../call'
import type { Place } from '../records'
import type { Id, Topic } from '../terms'

export interface FoundAddress {
  description: string
  /** Absent for what was typed and nobody knows. */
  place?: Place
}

export interface StoredFile {
  id: string
  name: string
  type: string
  size: number
}

export interface ResourceCalls {
  /** A document beside a schedule; pictures are uploaded as everywhere. */
  'upload-attachment': Upload<{ scriptId: Id }, { file: StoredFile }>
  'address-search': Call<{ query: string }, { results: FoundAddress[] }>
}

export interface ResourceCommands {
  /** Some strips get another resource; what their scenes say of it in the scripts becomes that one's, too. */
  'resource-split-request': Call<
    {
      /** That of the schedule. */
      topic: Topic
      resourceId: Id
      boardId: Id
      stripIds: Id[]
      name: string
      /** Becomes the new resource's id. */
      requestId: Id
    },
    { resourceId: Id }
  >
}
