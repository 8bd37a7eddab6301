import { expect, test } from 'vitest'
import { OfflineError } from '@/core/offline/offline-error'
import { settleOutcome } from '@/core/offline/outcomes'
import { entityTable } from '@/core/store/entities'
import { toggleLike, type Liked } from './votes'

test('a queued like that the portal refuses is reverted wherever the item is shown', async () => {
  const votes = { count: 3, vote: 0, model: 'news', id: 7 }
  const articles = entityTable<Liked>('articles', () => ({ votes }))
  const cards = entityTable<Liked>('cards', () => ({ votes }))
  articles.put({ id: 7 })
  cards.put({ id: 'card' })
  const shown = () => [articles.get(7)!.votes.vote, cards.get('card')!.votes.vote]
  const later = () => new Promise((go) => setTimeout(go))

  const like = (write: string) =>
    toggleLike(articles, articles.get(7)!, () => Promise.reject(new OfflineError('', true, write)))
  await like('taken')
  await later()
  settleOutcome('taken')
  await later()
  expect(shown()).toEqual([1, 1])
  await like('refused')
  await later()
  expect(shown()).toEqual([0, 0])
  settleOutcome('refused', { refusal: new Error('Refused') })
  await later()
  expect(shown()).toEqual([1, 1])
})
