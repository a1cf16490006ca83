import { expect, test } from 'vitest';
import type { BotPlugin } from '../../../../contracts/host/botContents.ts';
import type {
  EffectivePlugin,
  McpServerSummary,
  PluginInstallField,
} from '../../../../contracts/host/connectors.ts';
import type { CatalogEntry } from '../../catalog/catalogEntry.ts';
import { type BotPluginsPane, reconcilePluginsPane } from './botPluginsPane.ts';
import { type GridRow, pluginEntryOfServer, pluginGridRows, rankRowsByMatchedServers } from './gridRows.ts';
import { catalogAgentPluginOf, sortPluginList } from './pluginList.ts';
import { keyOfOption, setupValuesOf } from '../../plugin-setup/setupValues.ts';

const entry = (id: string, change: Partial<CatalogEntry> = {}): CatalogEntry => ({
  id,
  name: id,
  displayName: id,
  description: '',
  category: '',
  connectors: [],
  skills: [],
  ...change,
});
const row = (id: string, change: object = {}) =>
  ({
    id,
    name: id,
    serverIdentifier: id,
    status: 'connected',
    isTeamServer: false,
    ...change,
  }) as McpServerSummary;
const plugins = (...of: Partial<EffectivePlugin>[]) =>
  new Map(
    of.map((one) => {
      const plugin = { isEnabled: true, installMode: 'user', ...one } as EffectivePlugin;
      return [plugin.pluginId, plugin] as const;
    }),
  );

const shape = (rows: readonly GridRow[]) =>
  rows.map((one) =>
    one.kind === 'connector' ? one.server.id : [one.entry.id, ...one.connectors.map(({ id }) => id)],
  );

const mail = entry('7', { name: 'mail', displayName: 'Mail' });
const team = row('team', { name: 'Mail', isTeamServer: true });
const ofMail = (id: string, change: object = {}) => row(id, { pluginId: '7', ...change });

test.each<[string, McpServerSummary[], Map<string, EffectivePlugin>, unknown]>([
  [
    'one row a plugin, the team’s server last',
    [team, ofMail('a'), ofMail('b')],
    plugins(),
    [['7', 'b', 'a', 'team']],
  ],
  ['installed, and without a server yet', [row('own')], plugins({ pluginId: '7' }), ['own', ['7']]],
  ['switched off', [ofMail('a')], plugins({ pluginId: '7', isEnabled: false }), ['a']],
  ['a stranger of the same name', [row('x', { name: 'MAIL' })], plugins(), ['x']],
  ['through the product as well', [ofMail('a'), ofMail('p', { servedBy: 'orvo' })], plugins(), [['7', 'a']]],
  ['two accounts of one server', [row('s'), row('s', { accountKey: 'work' })], plugins(), ['s']],
  [
    'source control that nobody uses',
    [row('g', { mivrenScmProvider: 'github', status: 'needsAuth' })],
    plugins(),
    [],
  ],
])('the user’s plugins: %s', (_, servers, effective, expected) => {
  expect(shape(pluginGridRows(servers, [mail], effective))).toEqual(expected);
});

test('a server is matched to its plugin by id first, then by name', () => {
  const named = entry('8', { name: 'calendar' });
  expect(pluginEntryOfServer(row('x', { name: 'Calendar', pluginId: '7' }), [named, mail])).toBe(mail);
  expect(pluginEntryOfServer(row('x', { name: 'Calendar' }), [named, mail])).toBe(named);
});

test('search results list the matched servers first, in their order', () => {
  const rows = pluginGridRows([row('alpha'), row('beta'), row('gamma'), row('mail-two')], []);
  const matchedServers = [{ id: 'gamma' }, { id: 'alpha' }, { id: 'gamma' }];
  const found = rankRowsByMatchedServers(rows, { matchedServers, trimmedQuery: 'Mail', locale: 'en' });
  expect(shape(found)).toEqual(['gamma', 'alpha', 'mail-two']);
});

const field = (key: string, type: PluginInstallField['type'], options?: (string | number)[]) =>
  ({ key, type, label: key, ...(options && { options }) }) as PluginInstallField;

test('a form sends what was filled in, each value in its own type', () => {
  const fields = [
    field('text', 'text'),
    field('blank', 'text'),
    field('off', 'boolean'),
    field('count', 'number'),
    field('word', 'number'),
    field('choice', 'number', [1, 2]),
    field('textual', 'text', ['1', '2']),
  ];
  const raw = { text: ' a ', blank: ' ', off: false, count: '42', word: 'many', choice: keyOfOption(2) };
  const sent = { text: 'a', off: false, count: 42, choice: 2, textual: '2' };
  const typed = { ...raw, textual: keyOfOption('2') };
  expect(setupValuesOf(fields, typed, 'trimmed')).toEqual(sent);
  expect(setupValuesOf(fields, typed, 'as-typed')).toEqual({ ...sent, text: ' a ' });
});

const botPlugin = (pluginId: string) => ({ pluginId, name: pluginId, displayName: pluginId }) as BotPlugin;

test.each<[BotPluginsPane, object]>([
  [
    { kind: 'plugin', pluginId: '7', from: 'list' },
    { kind: 'plugin', plugin: { pluginId: '7' } },
  ],
  [{ kind: 'plugin', pluginId: 'gone', from: 'list' }, { kind: 'list' }],
  [{ kind: 'catalog', entryId: 'gone', from: 'connected' }, { kind: 'connected' }],
  [
    { kind: 'catalog', entryId: '7', from: 'list' },
    { kind: 'catalog', isAdded: true },
  ],
  [{ kind: 'secret', name: 'gone', from: 'list' }, { kind: 'connected' }],
  [{ kind: 'secret', name: 'gone', from: 'close' }, { kind: 'secret' }],
])('the plugins dialog on %o stays there, or goes back if that is gone', (pane, expected) => {
  expect(reconcilePluginsPane(pane, [botPlugin('7')], [mail], ['key'])).toMatchObject(expected);
});

test('a Bot’s plugins are listed together with available ones, by name or by popularity', () => {
  const state = {
    catalog: [mail, entry('blocked', { teamAdminInstallBlocked: true }), entry('Zoo')],
    listing: { plugins: [botPlugin('Own')] },
  };
  const namesOf = (order: { query: string; sort?: 'popular' }) =>
    sortPluginList(state, { locale: 'en', installCounts: { Zoo: 3 }, ...order }).map((item) =>
      item.kind === 'installed' ? item.plugin.name : item.entry.displayName,
    );
  expect(namesOf({ query: '' })).toEqual(['Mail', 'Own', 'Zoo']);
  expect(namesOf({ query: '', sort: 'popular' })).toEqual(['Zoo', 'Mail', 'Own']);
  expect(namesOf({ query: 'ow' })).toEqual(['Own']);
});

test('a catalogue plugin is named by the first of its names that isn’t blank', () => {
  const known = {
    pluginId: '7',
    name: 'mail',
    displayName: ' Mail ',
    installMode: 'team',
  } as EffectivePlugin;
  const named = (...of: Parameters<typeof catalogAgentPluginOf>) => {
    const { name, displayName, installMode } = catalogAgentPluginOf(...of);
    return [name, displayName, installMode];
  };
  expect(named('7', entry('post', { displayName: ' ' }), known)).toEqual(['post', 'Mail', 'team']);
  expect(named('7', entry('post', { displayName: '' }), undefined)).toEqual(['post', 'post', 'user']);
  expect(named('7', undefined, undefined)).toEqual(['7', '7', 'user']);
});
