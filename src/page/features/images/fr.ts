/*
 * French wording for the texts about pictures, keyed by the English text. The keys repeat that
 * wording letter for letter, as `translate` is given it in the handlers, so a change there needs
 * the same change here. `%1` and `%2` have to survive translation.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Generate video': 'En faire une vidéo',
    'Add a description to generate a video': 'Décrivez l’image pour en faire une vidéo',
    "The image couldn't be uploaded.": "L'image n'a pas pu être envoyée.",
    "This file can't be read as an image.": "Ce fichier n'est pas une image lisible.",
    'Add Image': 'Ajouter une image',
    'Drop an image here': 'Déposez une image ici',
    'Upload image...': 'Envoyer une image...',
    'Upload failed': "L'envoi a échoué",
    'Click here to choose an image': 'Cliquez ici pour choisir une image',
    'Click here to try again': 'Cliquez ici pour réessayer',
    'Uploading %1 images...': 'Envoi de %1 images...',
    'Uploading 1 image...': "Envoi d'une image...",
    'Image %1 of %2': 'Image %1 sur %2',
    'View full image': "Voir l'image entière",
    'Insert image below': 'Insérer une image dessous',
  },
}
