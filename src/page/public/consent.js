// For web pages that carry a cookie banner: remembers what a visitor allows, tells the page's tag, and keeps where the
// visit came from while analytics is allowed. The page brings the banner with the ids below; its buttons and scripts
// find the functions as globals.
;(() => {
  const accepted = 'cookies-accepted'
  const choices = { ads: 'ads_c', analytics: 'analytics_c' }
  const sources = ['gclid', 'utm_source', 'utm_content', 'utm_campaign', 'friend_of']
  const element = (id) => document.getElementById(id)
  const allows = (choice) => localStorage.getItem(choices[choice]) !== null
  const tell = (fact) => {
    window.dataLayer = window.dataLayer || []
    window.dataLayer.push(fact)
  }

  const getParam = (name) => new URLSearchParams(location.search).get(name) ?? undefined

  const saveParam = (name) => {
    const value = getParam(name)
    if (value !== undefined) localStorage.setItem(name, value)
  }

  const getSrcParams = () => {
    const found = sources.map((name) => [name, getParam(name) ?? sessionStorage.getItem(name)])
    const params = Object.fromEntries(found.filter(([, value]) => value))
    tell(params)
    return params
  }

  const hide = () => {
    element('cookies-banner')?.classList.add('dn')
    localStorage.setItem(accepted, true)
  }

  const reportConsent = () => {
    if (allows('analytics')) {
      sources.forEach(saveParam)
      tell({ analytics_consent: true })
    }
    if (allows('ads')) {
      tell({ ad_consent: true })
      tell({ event: 'ad_consent_given' })
    }
    const state = (choice) => (allows(choice) ? 'granted' : 'denied')
    if (typeof gtag === 'function')
      gtag('consent', 'update', { ad_storage: state('ads'), analytics_storage: state('analytics') })
  }

  const accept = (ads, analytics) => {
    // What was allowed once can be taken back, and what was kept on its strength goes with it.
    for (const [choice, isAllowed] of Object.entries({ ads, analytics }))
      if (isAllowed) localStorage.setItem(choices[choice], true)
      else localStorage.removeItem(choices[choice])
    if (!analytics) for (const name of sources) localStorage.removeItem(name)
    localStorage.setItem(accepted, true)
    reportConsent()
    hide()
  }

  const acceptAllCookies = () => accept(true, true)
  const saveCookies = () => accept(element('ads-toggle').checked, element('analytics-toggle').checked)

  Object.assign(window, { getParam, saveParam, getSrcParams, hide, reportConsent, accept, acceptAllCookies, saveCookies })

  if (localStorage.getItem(accepted) === null) element('cookies-banner')?.classList.remove('dn')
  else reportConsent()
  element('accept-all-cookies')?.addEventListener('click', acceptAllCookies)
  element('save-cookies')?.addEventListener('click', saveCookies)
})()
