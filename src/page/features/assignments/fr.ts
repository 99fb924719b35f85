import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  keys: {
    'desk.is-pinned': 'Épinglé',
  },
  texts: {
    'Choose a classroom.': 'Choisissez une classe.',
    'Select an assignment where you are a student.': 'Choisissez un devoir où vous êtes élève.',
    'This work is already linked to this assignment.': 'Ce travail est déjà lié à ce devoir.',
    'Admin access is required to remove collaborators.':
      "Il faut des droits d'administrateur pour retirer des collaborateurs.",
    Assignments: 'Devoirs',
    'No projects yet': "Aucun projet pour l'instant",
    'Admin only': 'Réservé aux administrateurs',
    Pin: 'Épingler',
    Unpin: 'Désépingler',
    'No template': 'Aucun modèle',
    'Included elements': 'Éléments inclus',
    Template: 'Modèle',
    'Create Assignment…': 'Créer un devoir…',
    'Create assignment': 'Créer un devoir',
    'New Assignment': 'Nouveau devoir',
    'Submit to Assignment…': 'Rendre pour un devoir…',
    Classrooms: 'Classes',
    'Teams & Classrooms': 'Équipes et classes',
    'Classroom management': 'Gestion des classes',
    'Team management': 'Gestion des équipes',
    'Create Project': 'Créer le projet',
  },
}
