/*
 * French texts for choosing, creating and handing in assignments, keyed by the English wording. A
 * key has to match that wording to the letter: 'Create assignment…' and 'Create assignment' are
 * two entries, told apart by the ellipsis, which their translations keep.
 */
import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Choose a classroom.': 'Choisissez une classe.',
    'Select an assignment where you are a student.': 'Choisissez un devoir où vous êtes élève.',
    'This work is already linked to this assignment.': 'Ce travail est déjà lié à ce devoir.',
    'Admin access is required to remove collaborators.':
      "Il faut des droits d'administrateur pour retirer des collaborateurs.",
    Assignments: 'Devoirs',
    'Admin only': 'Réservé aux administrateurs',
    'No template': 'Aucun modèle',
    'Included elements': 'Éléments inclus',
    Template: 'Modèle',
    'Create assignment…': 'Créer un devoir…',
    'Create assignment': 'Créer un devoir',
    'New assignment': 'Nouveau devoir',
    'Submit to assignment…': 'Rendre pour un devoir…',
    'Create Project': 'Créer le projet',
  },
}
