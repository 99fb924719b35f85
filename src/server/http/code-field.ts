/** For forms of accounts with two-factor authentication. */
export const codeField = `<label>Code from your authenticator app, or your reset words
  <input name="code" required autocomplete="one-time-code" autocapitalize="none" /></label>`
