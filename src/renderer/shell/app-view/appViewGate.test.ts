import { expect, test } from 'vitest';
import { type AppViewInputs, decideAppView } from './appViewGate.ts';

const settled: AppViewInputs = {
  boot: { status: 'ready', generation: 1 },
  openedGeneration: null,
  isLocaleSettled: true,
  isAccountAuthorizedForAppView: true,
  hasAccountSlot: true,
  rosterLoadState: 'ready',
  isShowingRestoredRoster: false,
  rosterFailure: null,
  firstBoxPhase: 'reached',
  firstRunPhase: 'shell',
  isPrivacyBlocked: false,
  isClientPaused: false,
  isComputerRebuildLocked: false,
};
const restoring = {
  boot: { status: 'restoring', generation: 1 },
  rosterLoadState: 'loading',
  firstRunPhase: 'checking',
} as const;

test.each<[string, Partial<AppViewInputs>, string]>([
  ['all is there', {}, 'children'],
  ['the first run still checks', { firstRunPhase: 'checking' }, 'chrome'],
  ['the texts aren’t there', { isLocaleSettled: false }, 'held'],
  ['the first roster is awaited', { rosterLoadState: 'loading', firstBoxPhase: 'awaiting' }, 'held'],
  ['the first roster takes long', { rosterLoadState: 'loading', firstBoxPhase: 'grace-elapsed' }, 'children'],
  [
    'nobody is signed in',
    { isAccountAuthorizedForAppView: false, rosterLoadState: 'loading', firstBoxPhase: 'unsettled' },
    'children',
  ],
  ['a first restore has nothing', { ...restoring, firstBoxPhase: 'unsettled' }, 'held'],
  [
    'a first restore has a roster',
    { ...restoring, isShowingRestoredRoster: true, firstBoxPhase: 'restored-roster' },
    'chrome',
  ],
  [
    'the next account is restored',
    { ...restoring, openedGeneration: 1, firstBoxPhase: 'unsettled' },
    'chrome',
  ],
  [
    'the next account is there',
    { boot: { status: 'ready', generation: 2 }, openedGeneration: 1 },
    'children',
  ],
  ['the boot failed', { boot: { status: 'failed', generation: 1 }, openedGeneration: 1 }, 'held'],
])('when %s, the app shows “$2”', (_, changes, kind) => {
  const inputs = { ...settled, ...changes };
  expect(decideAppView(inputs, inputs.boot.generation).kind).toBe(kind);
});
