/** A mobile number, typed or copied from elsewhere with blanks, hyphens or the country's code. */
export const normalizePhone = (text: string) =>
  text
    .replace(/[^\d+]|(?!^)\+/g, '')
    .replace(/^(\+|00)86/, '')
    .replace(/^86(?=1\d{10}$)/, '')
    .slice(0, 11)

/** 139****5678 */
export const maskPhone = (phone = '') => phone.replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
