import { expect, test } from 'vitest';
import { createBrandIconResolver } from './resolver.ts';

const resolve = createBrandIconResolver([
  { name: 'team-notes', displayName: 'Team Notes', iconUrl: 'first.png' },
  { name: 'team-notes', iconUrl: 'second.png' },
  { name: 'bare' },
  { name: 'linear', iconUrl: 'own.png' },
]);

test.each([
  ['the first server of a name', 'team-notes', undefined, { iconUrl: 'first.png' }],
  ['a server by its name for people', 'Team notes', undefined, { iconUrl: 'first.png' }],
  ['a server before the table', 'Linear', undefined, { iconUrl: 'own.png' }],
  ['a known brand', 'GitHub', undefined, { iconId: 'github' }],
  ['the host of the address', 'tracker', 'https://acme.atlassian.net/mcp', { iconId: 'atlassian' }],
  ['the exact host before the domain', 'post', 'mail.google.com/mcp', { iconId: 'gmail' }],
  ['a short name that is the whole one', 'box', undefined, { iconId: 'box' }],
  ['a brand by the longest start', 'googlecalendar_create_event', undefined, { iconId: 'googlecalendar' }],
  ['no brand by a start that is too short', 'boxing', undefined, undefined],
  ['nothing for a server without an icon', 'bare', undefined, undefined],
  ['nothing for an address that is none', 'bare', 'http://', undefined],
])('finds %s', (_, name, url, wanted) => {
  expect(resolve(name, url)).toEqual(wanted);
});
