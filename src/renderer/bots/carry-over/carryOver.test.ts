import { expect, test, vi } from 'vitest';
import { teamSharedSetupOf } from '../../../card-formats/teamSharedSetup.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import { memoryGroupDetailOf, memoryGroupRowsOf } from './memories/memoryRows.ts';
import { type MemoryProgress, promotedCountOf, saveMemories } from './memories/saveMemories.ts';
import { applyPlugins, pluginResultOf, pluginRowsOf } from './plugins/pluginRows.ts';
import { proposedPluginsOf, registerProposedPlugins } from './plugins/proposedPlugins.ts';
import { applySecrets, secretFailureLinesOf } from './secrets/applySecrets.ts';
import { secretRowsOf } from './secrets/secretRows.ts';
import { applySkills } from './skills/applySkills.ts';

const factOf = (factId: string) => ({ factId, text: `Fact  ${factId}`, learnedAtMs: 0 });

test('after a failed batch of memories, a retry sends only the rest and counts them all', async () => {
  const ids = 'abcdefg'.split('');
  const sent: string[] = [];
  let noted: MemoryProgress = {};
  const save = () =>
    saveMemories(ids, noted, {
      note: (progress) => (noted = progress),
      async promote(batch) {
        if (sent.push(batch.join('')) === 2) throw new Error('away');
        return { created: batch.map(factOf), alreadyInTeam: [], keptPrivateCount: 0 };
      },
    });
  await expect(save()).rejects.toThrow('away');
  expect(promotedCountOf(await save())).toBe(7);
  expect(sent).toEqual(['abcde', 'fg', 'fg']);
});

test('only proposed memories are listed, with how many are shared', () => {
  const slot = { kind: 'memories', status: 'proposed', toTeam: ['Fact a', 'Fact b'], titles: ['A'] };
  const groups = memoryGroupRowsOf(slot, ['a', 'b', 'c'].map(factOf), (id) => id === 'a');
  expect(groups.map((group) => memoryGroupDetailOf(texts.get(), group))).toEqual([
    'Sharing 1 of 2 · A, Fact b',
  ]);
});

test('plugins are listed once, and setting them keeps those that the card doesn’t show', async () => {
  const owned = ['mail', 'maps', 'news'].map((name) => ({
    pluginId: `id-${name}`,
    name,
    displayName: name,
  }));
  const slot = {
    kind: 'plugins',
    status: 'proposed',
    plugins: ['mail', 'gone', 'maps'],
    suggestions: ['id-maps', 'news'],
  };
  const linkedOf = (pluginId: string) => ({ pluginId, isBotSkills: pluginId === 'skills' });
  const linked = ['skills', 'unlisted', 'id-mail'].map(linkedOf);
  expect(pluginRowsOf(slot, linked, owned)).toMatchObject([
    { displayName: 'mail', done: true, checked: false },
    { displayName: 'maps', picked: true, checked: true },
    { displayName: 'news', picked: false, checked: false },
  ]);

  const edit = vi.fn(async (editLinked: (now: typeof linked) => { pluginId: string }[]) => ({
    // Somebody else has linked one since the card was drawn.
    plugins: editLinked([...linked, linkedOf('theirs')]).map(({ pluginId }) => linkedOf(pluginId)),
  }));
  await applyPlugins({ linked, added: [], removed: [] }, edit);
  expect(edit).not.toHaveBeenCalled();
  const now = await applyPlugins({ linked, added: ['id-maps'], removed: ['id-mail'] }, edit);
  expect(now.map(({ pluginId }) => pluginId)).toEqual(['skills', 'unlisted', 'theirs', 'id-maps']);
  const routines = {
    kind: 'automations',
    status: 'proposed',
    automations: [{ name: 'Digest', plugins: ['mail', 'maps'] }],
  };
  expect(pluginResultOf(teamSharedSetupOf([slot, routines]), now, owned)).toEqual({
    plugins: 3,
    gaps: [{ automationName: 'Digest', pluginDisplayName: 'mail' }],
  });
});

test('a plugin stays proposed until every card that proposes it has gone', () => {
  const [takeBack] = [['mail', 'maps'], ['maps']].map((ids) => registerProposedPlugins('atlas', ids));
  takeBack?.();
  expect([...proposedPluginsOf('atlas')]).toEqual(['maps']);
  expect(proposedPluginsOf('wren').size).toBe(0);
});

test('only proposed secrets are ticked, and each fails by itself', async () => {
  const rows = secretRowsOf(
    { kind: 'secrets', status: 'proposed', secrets: ['TYPED', 'OWN', 'PATH', 'HELD', 'SHORT'] },
    {
      ownNames: ['OWN', 'ALONE'],
      botSecrets: [{ name: 'HELD', description: '' }],
      plugins: [],
      skillTexts: [],
    },
  );
  expect(rows.map(({ name }) => name)).toEqual(['OWN', 'SHORT', 'TYPED', 'HELD', 'ALONE']);
  const putSecret = vi.fn(async () => {});
  const outcomes = await applySecrets(
    rows.filter(({ checked }) => checked),
    new Map([
      ['TYPED', 'open sesame'],
      ['SHORT', 'tiny'],
    ]),
    {
      carryOverSecrets: async (names) => names.map((name) => ({ name, outcome: 'missing' })),
      putSecret,
      report() {},
    },
  );
  expect(putSecret.mock.calls).toEqual([[{ name: 'TYPED', value: 'open sesame', description: '' }]]);
  expect(secretFailureLinesOf(texts.get(), outcomes)).toEqual([
    'OWN could not be copied',
    'SHORT could not be copied: the value must have a minimum length of 8 and a maximum size of 4 KiB',
  ]);
});

test('installed skills aren’t added again, and unticked ones are removed by the Bot’s name for them', async () => {
  const rowOf = (position: number, key: string, isInstalled: boolean, isWanted: boolean) => {
    const source =
      key === 'gone' ? undefined : { id: key, name: key, description: '', body: '', source: 'user' };
    const installedName = isInstalled ? `Bot’s ${key}` : null;
    return { key, position, title: key, installedName, isWanted, source };
  };
  const writes: string[] = [];
  const result = await applySkills(
    [
      rowOf(3, 'kept', true, true),
      rowOf(0, 'gone', false, true),
      rowOf(1, 'new', false, true),
      rowOf(2, 'old', true, false),
      rowOf(4, 'never', false, false),
    ],
    {
      add: async ({ name }) => void writes.push(`+${name}`),
      remove: async (name) => void writes.push(`-${name}`),
      report() {},
    },
  );
  expect(writes).toEqual(['+new', '-Bot’s old']);
  expect(result).toEqual({
    positions: [3, 1],
    failures: [{ name: 'gone', action: 'add', reason: 'missing' }],
  });
});
