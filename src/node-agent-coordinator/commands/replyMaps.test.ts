import { expect, test } from 'vitest';
import { filterOfferedTeams, parsePackedSkillReply } from './replyMaps.ts';

const ada = { teamId: 1, name: 'Ada' };
const bo = { teamId: 2, name: 'Bo' };
const nothing = { teams: [], unavailableReason: null };

const outcomes: [what: string, outcome: unknown, wanted: unknown][] = [
  [
    'an account with teams that the server offers',
    filterOfferedTeams([ada, bo], { teamIds: [2, 3] }),
    { ...nothing, teams: [bo] },
  ],
  [
    'an account without teams',
    filterOfferedTeams([], { teamIds: [] }),
    { ...nothing, unavailableReasonKind: 'team_required' },
  ],
  ['an account whose teams the server doesn’t offer', filterOfferedTeams([ada], { teamIds: [] }), nothing],
];
test.each(outcomes)('which teams are offered to %s', (_, outcome, wanted) => {
  expect(outcome).toEqual(wanted);
});

test('a malformed packed skill is refused', () => {
  const skill = { teamId: 1, name: 'n', displayName: 'N', description: '', pluginTarGzBase64: 'H4sI' };
  expect(parsePackedSkillReply({ ...skill, more: 1 })).toEqual(skill);
  expect(() => parsePackedSkillReply({ ...skill, teamId: '1' })).toThrow('Invalid packed skill reply');
});
