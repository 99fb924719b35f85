import type { Translate } from '#page/core'

/** What every upload of a picture takes. */
export const acceptedImageTypes = 'image/png,image/gif,image/jpeg'

export const noPictureText = (translate: Translate, { name }: File): string =>
  translate('image.not-supported', "“%1” can't be added: pictures are PNG, JPEG or GIF files.", [name])
