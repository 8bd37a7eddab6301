/** The longest login, password or address. */
export const longest = 127

export const isFilled = (text: string, limit = longest) =>
  text.trim() !== '' && text.length <= limit
