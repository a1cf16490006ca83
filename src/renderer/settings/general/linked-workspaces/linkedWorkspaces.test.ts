import { expect, test } from 'vitest';
import { translate } from '../../../platform/messages/activeCatalog.ts';
import { linkStateOf } from './linkState.ts';
import { linkedOnText, unlinkWarningText } from './linkTexts.ts';

const home = {
  slackTeamId: 'home',
  displayName: 'Home',
  status: 'connected',
  linkedAt: Date.UTC(2026, 2, 4, 12),
  routineCount: 0,
  hasMoreRoutines: false,
};
const other = { ...home, slackTeamId: 'other', displayName: 'Other' };
const third = { ...home, slackTeamId: 'third', displayName: 'Third' };

test.each([
  [[home], false, { reconnectRequired: true, adminPageUrl: null }, { kind: 'linked', links: [home] }],
  [[], false, null, { kind: 'not-linked' }],
  [[], true, null, { kind: 'linkable' }],
  [
    [],
    true,
    { reconnectRequired: false, adminPageUrl: null },
    { kind: 'held', hold: { reason: 'not-enabled', adminPageUrl: null } },
  ],
])('the link state with the workspaces %j', (links, canStartLink, teamEnablement, state) => {
  expect(linkStateOf({ links, teamEnablement }, canStartLink)).toEqual(state);
});

test.each([
  ['the only one', 0, [], /until you link Slack again$/],
  ['the only one', 1, [], /1 routine uses this workspace; it'll have no/],
  ['one of several', 0, [other], /from Home stop .* stay linked\.$/],
  ['one of two', 2, [other], /2 routines use this workspace; they'll move to Other\.$/],
  ['one of three', 1, [other, third], /it'll pause until you pick another\.$/],
  ['one beside a broken one', 1, [{ ...other, status: 'needs_reconnect' }], /it'll have no workspace/],
])('the warning before unlinking %s with %i routines', (_, routineCount, others, warning) => {
  const link = { ...home, routineCount };
  expect(unlinkWarningText(translate, link, [link, ...others])).toMatch(warning);
});

test('a linked workspace shows its date, and an unknown status is shown as it is', () => {
  const texts = { say: translate, locale: 'en' };
  expect(linkedOnText(texts, home)).toBe('Linked March 4, 2026');
  expect(linkedOnText(texts, { ...home, status: 'frozen' })).toBe('frozen');
});
