import { expect, test } from 'vitest'
import { decideLink, type LinkOptions } from './decide'
import type { InterceptorRule } from './rules'

const rules: InterceptorRule[] = [
  {
    title: 'Урок',
    example: '/study/lessons/abc',
    regex: /^\/study\/lessons\/([\w\d]+)$/,
    path: '/lesson/$1',
  },
  {
    title: 'Этап квеста',
    example: '/study/quest/stage/1400?questId=489',
    regex: /^\/study\/(quest|quests)\/stage\/([0-9A-z]+)$/,
    useOnlyIfSearchParamsContains: { questId: '*' },
    route: {
      name: 'quest-student-stage',
      requiredParams: { questId: 'query.questId', stageId: 'regex.$2' },
    },
  },
  {
    title: 'Этап без квеста',
    example: '/study/quest/stage/1400?old=1',
    regex: /^\/study\/quest\/stage\/(\d+)$/,
    useOnlyIfSearchParamsContains: { questId: null, old: 1 },
    route: {
      name: 'old-stage',
      params: { id: 'regex.$1' },
      query: { from: 'link', old: 'query.old' },
    },
  },
  {
    title: 'Участник команды',
    example: '/team/1/user/2/type/test',
    regex: /^\/team\/(\d+)\/user\/(\d+)\/type\/(\w+)$/,
    path: '/team/$1/user/$2?category=$3',
  },
  {
    title: 'Сообщения',
    example: '/messenger/open?chatId=12',
    regex: /^\/messenger\/(.+)/,
    path: '/messenger/$1',
    saveQuery: true,
  },
]

const context = {
  portal: { name: 'School.Bereg.ru', baseUrl: 'https://school.bereg.ru' },
  page: { protocol: 'capacitor:', host: 'localhost' },
  rules,
}

function lead(link: string, options: LinkOptions = {}) {
  const decision = decideLink(link, options, context)
  return decision.way === 'page'
    ? decision.to
    : `${decision.way} ${'url' in decision ? decision.url : ''}`.trim()
}

const stage = (questId: string, hash = '') => ({
  name: 'quest-student-stage',
  params: { questId, stageId: '1400' },
  hash,
})

test.each([
  // Pages of the app by the rules.
  ['https://school.bereg.ru/study/lessons/abc/#part2', '/lesson/abc#part2'],
  ['http://SCHOOL.bereg.ru/study/lessons/abc?utm=1', '/lesson/abc'],
  ['/study/lessons/abc', '/lesson/abc'],
  ['study/lessons/abc', '/lesson/abc'],
  ['school.bereg.ru/study/lessons/abc', '/lesson/abc'],
  ['//school.bereg.ru/study/lessons/abc', '/lesson/abc'],
  ['/study/quest/stage/1400?questId=489#task', stage('489', '#task')],
  ['/team/1/user/2/type/test', '/team/1/user/2?category=test'],
  ['/messenger/open?chatId=12&messageId=40', '/messenger/open?chatId=12&messageId=40'],
  ['/messenger/open', '/messenger/open'],
  [
    '/study/quest/stage/7?old=1',
    { name: 'old-stage', params: { id: '7' }, query: { from: 'link', old: '1' }, hash: '' },
  ],
  // Completed by the browser with the app's own host.
  ['capacitor://localhost/study/quest/stage/1400?questId=489', stage('489')],
  ['https://localhost/news/5?a=1#b', 'portal https://school.bereg.ru/news/5?a=1#b'],
  // Pages that only the portal has.
  [
    '/study/quest/stage/1400?questId=',
    'portal https://school.bereg.ru/study/quest/stage/1400?questId=',
  ],
  ['/study/quest/stage/1400', 'portal https://school.bereg.ru/study/quest/stage/1400'],
  ['https://school.bereg.ru', 'portal https://school.bereg.ru/'],
  // Other hosts.
  [
    'https://www.school.bereg.ru/study/lessons/abc',
    'outside https://www.school.bereg.ru/study/lessons/abc',
  ],
  ['vk.com/bereg?w=wall-1_2', 'outside https://vk.com/bereg?w=wall-1_2'],
  ['//vk.com/bereg', 'outside https://vk.com/bereg'],
  ['почта.рф/вход', 'outside https://xn--80a1acny.xn--p1ai/%D0%B2%D1%85%D0%BE%D0%B4'],
  ['Правила.pdf', 'portal https://school.bereg.ru/%D0%9F%D1%80%D0%B0%D0%B2%D0%B8%D0%BB%D0%B0.pdf'],
  ['mailto:hr@bereg.ru', 'outside mailto:hr@bereg.ru'],
  ['TEL:+74951234567', 'outside TEL:+74951234567'],
  // The app's own scheme.
  ['com.quorvane.veltrano:///lesson/5?a=1', '/lesson/5?a=1'],
  ['COM.quorvane.veltrano://lesson/5', '/lesson/5'],
  ['com.quorvane.veltrano:///lesson/../test/5/./%2E%2e/6', '/test/6'],
  ['com.quorvane.veltrano:///x/..//evil.example', '/evil.example'],
  ['com.quorvane.veltrano:///', '/'],
  ['com.quorvane.veltrano://', 'nowhere'],
  // Other schemes.
  ['javascript:alert(1)', 'nowhere'],
  [' JavaScript:alert(1)', 'nowhere'],
  ['data:text/html,<script>alert(1)</script>', 'nowhere'],
  ['file:///etc/passwd', 'nowhere'],
  ['ftp://files.ru/a', 'nowhere'],
  ['intent://scan/#Intent;scheme=zxing;end', 'nowhere'],
  ['https://', 'nowhere'],
])('%s leads to %j', (link, expected) => {
  expect(lead(link)).toEqual(expected)
})

test('links of the portal are recognised by the typed host and by the one it names itself', () => {
  const portal = { name: 'bereg.ru', baseUrl: 'https://school.bereg.ru' }
  const ways = [
    '/study/lessons/abc',
    'https://bereg.ru/study/lessons/abc',
    'https://www.bereg.ru',
  ].map((link) => decideLink(link, {}, { ...context, portal }).way)
  expect(ways).toEqual(['page', 'page', 'outside'])
})

test.each<[string, LinkOptions, string]>([
  [
    '/study/lessons/abc',
    { useRedirect: false },
    'portal https://school.bereg.ru/study/lessons/abc',
  ],
  [
    '/study/lessons/abc',
    { isTargetBlank: true },
    'outside https://school.bereg.ru/study/lessons/abc',
  ],
  ['https://school.bereg.ru/study/lessons/abc', { isDeepLink: true }, '/lesson/abc'],
  ['com.quorvane.veltrano:///lesson/5', { isDeepLink: true }, '/lesson/5'],
  ['https://school.bereg.ru/wiki', { isDeepLink: true }, 'nowhere'],
  ['https://vk.com', { isDeepLink: true, isTargetBlank: true }, 'nowhere'],
  ['tel:+7495', { isDeepLink: true }, 'nowhere'],
])('%s with %j leads to %s', (link, options, expected) => {
  expect(lead(link, options)).toBe(expected)
})
