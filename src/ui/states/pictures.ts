/** The pictures of result cards. */
export const resultPictures: Record<string, string> = {
  offline: 'offline-screen',
  'result-success': 'success-screen',
  'result-fail': 'fail-screen',
  'result-done': 'done-screen',
  'result-congrats': 'congrats-screen',
  'result-birthday': 'birthday-screen',
  empty: 'empty-default',
  'empty-document': 'document',
  'empty-article': 'empty-article',
  'empty-search': 'empty-search',
  'empty-pencil': 'empty-pulse',
  'empty-birthdays': 'empty-birthdays',
}
