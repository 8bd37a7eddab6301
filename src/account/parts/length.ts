/** No login, password or address is longer. */
export const longest = 127

export const isFilled = (text: string, limit = longest) =>
  text.trim() !== '' && text.length <= limit
