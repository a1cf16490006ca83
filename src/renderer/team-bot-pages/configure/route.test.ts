import { expect, test } from 'vitest';
import { configureRouteOf } from './route.ts';

test.each([
  [null, { tab: 'tools' }],
  [{ details: null }, { tab: 'tools' }],
  [{ details: 'files' }, { tab: 'tools', detail: 'files' }],
  ['slack', { tab: 'tools', detail: 'slack' }],
  ['skills', { tab: 'skills' }],
  ['teams', { tab: 'tools' }],
] as const)('asked for %j, the dialog opens at %j', (panel, route) => {
  expect(configureRouteOf(panel)).toEqual(route);
});
