import { expect, test } from 'vitest';
import type {
  EffectivePlugin,
  McpListingState,
  McpServerSummary,
} from '../../../contracts/host/connectors.ts';
import { createCell } from '../../../foundation/resources/cell.ts';
import type { ReadState } from '../../../foundation/resources/readState.ts';
import { texts } from '../../platform/messages/activeCatalog.ts';
import type { CatalogEntry } from './catalogEntry.ts';
import {
  awaitServerSettled,
  catalogRowInstallState,
  nextSignInAction,
  serversByName,
} from './installState.ts';
import { catalogOf } from './mergeCatalog.ts';
import { searchCatalog, serverRowSearchScore } from './searchCatalog.ts';

const { say } = texts.get();

const entry = (name: string, change: Partial<CatalogEntry> = {}): CatalogEntry => ({
  id: name,
  name,
  displayName: name,
  description: '',
  category: '',
  connectors: [],
  skills: [],
  ...change,
});
const row = (id: string, change: object = {}) =>
  ({ id, name: id, serverIdentifier: id, status: 'connected', ...change }) as McpServerSummary;
const plugin = (pluginId: string, isEnabled = true) => ({ pluginId, isEnabled }) as EffectivePlugin;

const own = row('own', { pluginId: 'Mail' });
const twin = row('twin', { pluginId: 'Mail', servedBy: 'orvo' });
const team = row('team', { name: 'mail', isTeamServer: true });

test.each<[string, McpServerSummary[], EffectivePlugin[], object]>([
  ['switched off, with a server', [own], [plugin('Mail', false)], { isInstalled: false }],
  ['by the user and by the product', [twin, own], [], { isInstalled: true, server: own, orvoTwin: twin }],
  ['through the product alone', [twin], [], { isInstalled: false, server: twin, orvoTwin: undefined }],
  ['of the team, by name', [team], [], { isInstalled: true, server: team }],
  [
    'a stranger of the same name',
    [row('x', { name: 'Mail' })],
    [],
    { isInstalled: false, server: undefined },
  ],
  ['not there yet', [], [plugin('Mail')], { isInstalled: true, server: undefined }],
])('whether a plugin is installed: %s', (_, servers, plugins, expected) => {
  const byId = new Map(plugins.map((each) => [each.pluginId, each]));
  const state = catalogRowInstallState(entry('Mail'), servers, serversByName(servers), byId);
  expect({ server: undefined, orvoTwin: undefined, ...state }).toMatchObject(expected);
});

test('the next step is a pending sign-in, then a starting server, and none for source control', () => {
  const waiting = row('w', { pluginId: 'Mail', status: 'needsAuth' });
  const starting = row('s', { pluginId: 'Mail', status: 'initializing' });
  expect(nextSignInAction(entry('Mail'), [starting, waiting])).toEqual({
    kind: 'authenticate',
    server: waiting,
  });
  expect(nextSignInAction(entry('Mail'), [starting])).toEqual({ kind: 'settling', server: starting });
  const code = { ...waiting, mivrenScmProvider: 'github' };
  expect(nextSignInAction(entry('Mail'), [code])).toEqual({ kind: 'none' });
});

test('the user’s source control replaces its plugin in the catalogue, with the same popularity', () => {
  const code = row('gh', { name: 'GitHub', mivrenScmProvider: 'github', rowServerIdentifier: 'scm-gh' });
  const catalog = catalogOf(
    say,
    {
      plugins: [
        {
          ...entry('gh'),
          pluginName: 'github',
          popularityRank: 4,
          repositoryUrl: '',
          websiteUrl: '',
          iconUrl: '',
        },
        { ...entry('Mail'), pluginName: 'mail', repositoryUrl: '', websiteUrl: '', iconUrl: '' },
      ],
      includesPrivateMarketplaces: false,
      supersededPluginPopularityRanks: { github: 7 },
    },
    [code, { ...code, accountKey: 'work' }],
  );
  expect(catalog.map(({ id }) => id)).toEqual([
    'Mail',
    'native:onepassword',
    'native:email',
    'source-control:scm-gh',
  ]);
  expect(catalog.at(-1)).toMatchObject({ popularityRank: 4, websiteUrl: 'https://github.com' });
});

test('a search ranks names before descriptions, then by popularity, then alphabetically', () => {
  const entries = [
    entry('2', { displayName: 'Zebra mail', popularityRank: 2 }),
    entry('1', { displayName: 'zebra mail', popularityRank: 1 }),
    entry('3', { displayName: 'Notes', description: 'Écrit des e-mails à zebra' }),
    entry('4', { displayName: 'Calendar' }),
    entry('pw', { displayName: 'Vault', native: 'onepassword' }),
  ];
  const found = (query: string) => searchCatalog(entries, query, 'en').map(({ entry: { id } }) => id);
  expect(found('zebra')).toEqual(['1', '2', '3']);
  expect(found('ecrit')).toEqual(['3']);
  expect(found('1Pass')).toEqual(['pw']);
  const server = { name: 'Tides', serverIdentifier: 'user-1', url: 'https://sea.example' };
  // The address has the letters of "sxe" in order, but not side by side.
  const scores = ['tides', 'sea.example', 'sxe', ' '].map((query) => serverRowSearchScore(server, query));
  expect(scores).toEqual([expect.any(Number), expect.any(Number), null, 0]);
  expect(scores[0]!).toBeGreaterThan(scores[1]!);
});

test('waiting for a starting server ends with its new state, or when the wait is cancelled', async () => {
  const list = (status: string): ReadState<McpListingState> => ({
    status: 'ready',
    value: { servers: [row('a', { status })] },
  });
  const servers = createCell(list('initializing'));
  const stop = new AbortController();
  const waits = [new AbortController().signal, stop.signal].map((signal) =>
    awaitServerSettled(servers, 'a', signal),
  );
  stop.abort();
  servers.set(list('error'));
  expect(await Promise.all(waits)).toMatchObject([
    { kind: 'settled', server: { status: 'error' } },
    { kind: 'aborted' },
  ]);
  expect(servers.observerCount).toBe(0);
});
