import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Remove template': 'Retirer le modèle',
    Templates: 'Modèles',
    '%1 management': 'Gestion : %1',
    'School management': 'Gestion des écoles',
    'Organization management': 'Gestion des organisations',
    Teams: 'Équipes',
    Type: 'Type',
    'No projects yet': "Aucun projet pour l'instant",
    Pin: 'Épingler',
    Unpin: 'Désépingler',
    Classrooms: 'Classes',
    'Teams & Classrooms': 'Équipes et classes',
    'Classroom management': 'Gestion des classes',
    'Team management': 'Gestion des équipes',
    'No assignments/projects yet': 'Pas encore de devoir ni de projet',
    'Team not found': 'Équipe introuvable',
    "You don't belong to any teams yet": "Vous n'êtes encore dans aucune équipe",
  },
}
