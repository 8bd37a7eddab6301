import { expect, test } from 'vitest'
import { namedAddress } from './address'

test.each([
  ['http://school.bereg.ru', 'https://school.bereg.ru'],
  ['HTTP://school.bereg.ru:81/app', 'https://school.bereg.ru:81/app'],
  ['http://localhost.evil.ru', 'https://localhost.evil.ru'],
  ['http://localhost@evil.ru', 'https://localhost@evil.ru'],
  ['http://localhost:8200/', 'http://localhost:8200'],
])('a portal that gives its address as %s is requested at %s', (address, requested) => {
  expect(namedAddress(address)).toBe(requested)
})
