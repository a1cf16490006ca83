import { expect, test } from 'vitest';
import { AGENTS_SECTION_ID, SidebarSectionsModel } from './sidebarSections.ts';

const { normalize, parse, assignAgents, carryFolds } = SidebarSectionsModel;
const section = (id: string, ...agentIds: string[]) => ({ id, name: id, agentIds });
const rest = normalize([section('a')]).at(-1)!;

test.each([
  ['no Bot is in two sections', [section(' s1 ', 'a', 'b'), section('s2', 'b', 'c', '')], 's1:a,b s2:c rest'],
  ['of two sections with one id, the first counts', [section('a ', '1'), section('a', '2')], 'a:1 rest'],
  [
    'the section of all others keeps its place',
    [section('a'), section(AGENTS_SECTION_ID, '1'), section('b')],
    'a: rest b:',
  ],
  ['the section of all others doesn’t stand alone', [section(AGENTS_SECTION_ID, '1')], ''],
])('%s', (_, sections, expected) => {
  const shown = normalize(sections).map((one) =>
    one === rest ? 'rest' : `${one.id}:${one.agentIds.join()}`,
  );
  expect(shown.join(' ')).toBe(expected);
});

test('invalid values in a stored list of sections are dropped', () => {
  const values = [null, 'a', { id: 1 }, { id: 'a', name: 2, agentIds: ['1', 2, '../x'] }, { id: 'b' }];
  expect(parse(values).slice(0, 2)).toEqual([
    { id: 'a', name: '', agentIds: ['1'] },
    { id: 'b', name: '', agentIds: [] },
  ]);
});

test('Bots move to the end of a section, or out of all of them', () => {
  const sections = [section('a', '1', '3'), section('b', '4')];
  const agentsIn = (moved: ReturnType<typeof assignAgents>) => moved?.map(({ agentIds }) => agentIds);
  expect(agentsIn(assignAgents(sections, ['1', '2', '1'], 'b'))).toEqual([['3'], ['4', '1', '2'], []]);
  expect(agentsIn(assignAgents(sections, ['1', '4'], AGENTS_SECTION_ID))).toEqual([['3'], [], []]);
  expect(assignAgents(sections, ['1'], 'gone')).toBeNull();
});

test('a section stays folded when the list is saved again', () => {
  const stored = [
    { ...section('a'), isCollapsed: true },
    { ...section('b'), isCollapsed: true },
  ];
  const sections = [section(' a'), { ...section('b'), isCollapsed: false }, section('c')];
  const folds = carryFolds({ sections, stored }).map(({ isCollapsed }) => isCollapsed);
  expect(folds).toEqual([true, false, false, false]);
});
