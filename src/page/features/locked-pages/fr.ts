import type { Dictionary } from '#page/core'

export const fr: Dictionary = {
  texts: {
    'Page locking is disabled on alt drafts.': "Le verrouillage des pages n'est pas disponible dans les copies.",
    'Could not lock pages': "Les pages n'ont pas pu être verrouillées",
    'A paragraph spans multiple pages. Please split into a single pagebreak per paragraph to enable page locking.':
      "Un paragraphe s'étend sur plusieurs pages. Coupez-le pour qu'il n'ait qu'un saut de page, puis verrouillez les pages.",
    'Pages successfully locked': 'Pages verrouillées',
    'Page-locking is in beta. Please check results and contact support in case of unexpected behavior.':
      "Le verrouillage des pages est en bêta. Vérifiez le résultat et contactez l'assistance si quelque chose vous surprend.",
    'Intro pages disabled': "Pages d'introduction désactivées",
    'Intro pages are currently not supported with locked pages.':
      "Les pages d'introduction ne sont pas possibles avec des pages verrouillées.",
    'Please check results and contact support in case of unexpected behavior':
      "Vérifiez le résultat et contactez l'assistance si quelque chose vous surprend",
    "Page locking is managed in the main draft. Branch copies use the current page locks, but they can't be changed here.":
      "Le verrouillage des pages se règle dans la version principale. Les copies l'utilisent, mais ne peuvent pas le changer.",
    Lock: 'Verrouiller',
    'Pages are unlocked.': 'Les pages ne sont pas verrouillées.',
    'Intro pages will be disabled when you lock pages.':
      "Les pages d'introduction seront désactivées lorsque vous verrouillerez les pages.",
    'Locked once': 'Verrouillées une fois',
    'Locked %1 times': 'Verrouillées %1 fois',
    'Locked Pages': 'Pages verrouillées',
    'Unlock all pages': 'Déverrouiller toutes les pages',
    'Unlocked Pages': 'Pages non verrouillées',
  },
}
