import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  keys: {},
  texts: {
    'Nothing to improve here.': 'Rien à améliorer ici.',
    'The assistant could not be asked. Please try again.': 'L’assistant n’a pas pu être interrogé. Réessayez.',
    'What is to change': 'Ce qui doit changer',
    'Can you remove the filler words?': 'Peux-tu enlever les mots inutiles ?',
    'AI Edit': 'Retoucher avec l’IA',
    Stop: 'Arrêter',
    Presets: 'Modèles',
    'Choose editor': 'Choisir un correcteur',
    'Create style guide': 'Créer un guide de style',
    'Start AI edits': 'Lancer les retouches',
    Proofread: 'Relire',
    'Correct errors in spelling, grammar and punctuation':
      'Corriger les fautes d’orthographe, de grammaire et de ponctuation',
    Simplify: 'Simplifier',
    'Limit vocabulary to the top 5,000 most common words': 'S’en tenir aux 5 000 mots les plus courants',
    'Cut filler words': 'Couper les mots inutiles',
    'Remove filler words that don’t add meaning': 'Enlever les mots qui n’apportent rien',
    Brevity: 'Concision',
    'Reword sentences for maximum concision': 'Reformuler les phrases aussi brièvement que possible',
    'Remove clichés': 'Enlever les clichés',
    'Identify and replace clichés with original expressions':
      'Repérer les clichés et les remplacer par des expressions originales',
    'Remove jargon': 'Enlever le jargon',
    'Rephrase technical jargon for better accessibility': 'Reformuler le jargon pour être compris de tous',
    'Switch content to adapt a more active voice': 'Passer les phrases à la voix active',
    'Custom style guide': 'Guide de style',
    'Use note as style guide': 'Suivre une note comme guide de style',
  },
}
