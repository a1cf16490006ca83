import { expect, test } from 'vitest';
import { buildTambAgentDeepLinkUrl, parseDeepLinkUrl, TAMB_OPEN_DEEP_LINK_URL } from './appLinks.ts';
import { settingsPlaceOf } from './settingsAnchors.ts';

const state = (host: string) => `mivren_orvo_bot_${host}_v1.${'0a'.repeat(16)}.${'1b'.repeat(16)}`;

test.each([
  ['agent?id=ada-1', { route: 'agent', id: 'ada-1' }],
  ['prompt?text=Plan+my+week', { route: 'prompt', text: 'Plan my week' }],
  ['marketplace', { route: 'marketplace' }],
  ['marketplace?tab=plugins&id=acme.tools-2', { route: 'marketplace', tab: 'plugins', id: 'acme.tools-2' }],
  [
    'plugin/add?id=12&team=T0AB&threadTs=17.5',
    { route: 'plugin-add', id: '12', team: 'T0AB', threadTs: '17.5' },
  ],
  [
    `github-connect-callback?state=${state('github')}`,
    { route: 'github-connect-callback', state: state('github') },
  ],
  ['task?agent=ada&id=task%3A7', { route: 'task', agent: 'ada', id: 'task:7' }],
  ['settings?id=manage-plan', { route: 'settings', id: 'manage-plan' }],
  ['sidebar?target=webhook-url&tab=routines', { route: 'sidebar', target: 'webhook-url', tab: 'routines' }],
])('takes %s', (rest, link) => {
  expect(parseDeepLinkUrl(`orvobot://app/v1/${rest}`)).toMatchObject({
    ok: true,
    parsed: { link: { version: 1, ...link } },
  });
});

test.each([
  'agent?id=..',
  'agent?id=a%2Fb',
  'agent?id=+ada',
  `agent-invite?id=ada&token=${'t'.repeat(129)}`,
  'prompt?text=+++',
  'marketplace?tab=apps',
  'marketplace?id=acme.',
  `plugin/add?id=${'1'.repeat(20)}`,
  `github-connect-callback?state=${state('gitlab')}`,
  'vault?id=a+b',
  'settings?id=nowhere',
])('refuses a value in %s', (rest) => {
  expect(parseDeepLinkUrl(`orvobot://app/v1/${rest}`)).toEqual({ ok: false, reason: 'param-invalid' });
});

test('the host builds the links that it opens itself', () => {
  expect(TAMB_OPEN_DEEP_LINK_URL).toBe('orvobot://app/v1/open');
  expect(buildTambAgentDeepLinkUrl('ada 1')).toBe('orvobot://app/v1/agent?id=ada%201');
  expect(buildTambAgentDeepLinkUrl('a/b')).toBeNull();
});

test('a settings link leads to a pane, and to the setting in it', () => {
  expect(settingsPlaceOf('manage-plan')).toEqual({ pane: 'usage', anchor: 'plan' });
  expect(settingsPlaceOf('updates')).toEqual({ pane: 'updates', anchor: null });
  expect(settingsPlaceOf('constructor')).toBeNull();
});
