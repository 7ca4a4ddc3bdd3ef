/** Reduces a typed or pasted mobile number to its 11 digits: removes spaces, hyphens and the country code 86. */
export const normalizePhone = (text: string) =>
  text
    .replace(/[^\d+]|(?!^)\+/g, '')
    .replace(/^(\+|00)86/, '')
    .replace(/^86(?=1\d{10}$)/, '')
    .slice(0, 11)

/** "13912345678" becomes "139****5678". */
export const maskPhone = (phone = '') => phone.replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
