import { createRoot } from 'react-dom/client';
import { expect, onTestFinished, test, vi } from 'vitest';
import { typeInto } from '../../../foundation/page/testing/typeInto.ts';
import type { BotPlugin, BotPluginListing } from '../../../contracts/host/botContents.ts';
import { realClock } from '../../../foundation/clock.ts';
import { blankRow } from '../../client/roster/agentRow.ts';
import { openTestClient } from '../../client/testing/testClient.ts';
import { createTestHost } from '../../client/testing/testHost.ts';
import { TambClientProvider } from '../../client/useClient.tsx';
import { TeamBotPluginsDialog } from './TeamBotPluginsDialog.tsx';

const plugin = (pluginId: string, more: Partial<BotPlugin>): BotPlugin => ({
  pluginId,
  name: pluginId,
  displayName: pluginId,
  description: '',
  installMode: '',
  variableNames: [],
  mcpServerNames: [],
  logoUrl: null,
  ownedByMarketplace: true,
  hasConfiguredVariables: false,
  isDeprecated: false,
  isBotSkills: false,
  skills: [],
  connectorType: 'team',
  ...more,
});

/** Opens at the page of “Tides”, a server of the team’s own, unless told to open the list. */
async function openDialog(plugins: BotPlugin[], { showsList = false } = {}) {
  const listing: BotPluginListing = {
    marketplace: null,
    plugins,
    serviceAccountsEnabled: null,
    delegatedAuthAvailable: null,
    shareablePluginIds: [],
    offeredServiceAccountPluginIds: [],
  };
  const writes: unknown[] = [];
  const host = createTestHost();
  Object.assign(host.handlers, {
    getOrvoBotAgentPlugins: () => ({ ...listing }),
    setOrvoBotAgentPlugins({ plugins: wanted }: { plugins: { pluginId: string }[] }) {
      writes.push(wanted.map(({ pluginId }) => pluginId));
      return listing;
    },
    listOrvoBotSecrets: () => [{ name: 'TIDE_KEY', description: '', createdAtMs: 1, updatedAtMs: 1 }],
    deleteOrvoBotSecret: ({ name }: { name: string }) => void writes.push(name),
  });
  const { client } = await openTestClient(host, realClock);
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  onTestFinished(() => root.unmount());
  const agent = { ...blankRow('wren'), name: 'Wren', serverId: 'record' };
  root.render(
    <TambClientProvider client={client}>
      <TeamBotPluginsDialog agent={agent} pluginId={showsList ? undefined : 'Tides'} onClose={() => {}} />
    </TambClientProvider>,
  );
  const press = async (name: string) => {
    const isMeant = (one: HTMLButtonElement) =>
      !one.disabled && (one.getAttribute('aria-label') ?? one.textContent)?.startsWith(name);
    const found = await vi.waitUntil(() => [...document.querySelectorAll('button')].find(isMeant));
    found.click();
  };
  return { client, host, listing, press, writes };
}

test('removing something that can’t simply be added again has to be confirmed', async () => {
  const { client, press, writes } = await openDialog(
    [
      plugin('Weather', { variableNames: ['station'] }),
      plugin('Tides', { ownedByMarketplace: false, mcpConfigJson: '{}' }),
      plugin('Ledger', { variableNames: ['key'], hasConfiguredVariables: true }),
      plugin('Calendar', {
        credential: {
          source: 'delegated',
          delegated: null,
          allowedActions: [],
          supportsServiceAccount: false,
        },
      }),
    ],
    { showsList: true },
  );
  const answer = async (isAccepted: boolean) => {
    const asked = await vi.waitUntil(() => client.alert.shown.get());
    asked.answer(isAccepted);
    asked.close();
    return asked.request.title;
  };

  await press('Connected');
  await press('Remove Tides');
  expect(await answer(false)).toBe('Remove Tides?');
  await press('Remove Ledger');
  expect(await answer(false)).toBe('Remove Ledger?');
  await press('Remove Calendar');
  expect(await answer(false)).toBe('Remove Calendar?');
  await press('Remove Weather');
  await expect.poll(() => writes).toEqual([['Tides', 'Ledger', 'Calendar']]);
  await press('TIDE_KEY');
  await press('Remove');
  expect(await answer(false)).toBe('Remove TIDE_KEY?');
  await press('Remove');
  await answer(true);
  await expect.poll(() => writes).toEqual([['Tides', 'Ledger', 'Calendar'], 'TIDE_KEY']);
});

test('going back from a new secret leads to the list of secrets', async () => {
  const { press } = await openDialog([], { showsList: true });
  for (const name of ['Add your own', 'Secrets', 'Add a secret', 'Back', 'Add a secret']) await press(name);
});

test('a server that another manager has changed meanwhile isn’t written over', async () => {
  const serverAt = (url: string) =>
    plugin('Tides', {
      ownedByMarketplace: false,
      mcpConfigJson: JSON.stringify({ mcpServers: { Tides: { url } } }),
    });
  const { client, listing, press, writes } = await openDialog([serverAt('https://tides.example')]);
  await vi.waitUntil(() => document.querySelector('form'));
  listing.plugins = [serverAt('https://theirs.example')];
  await client.orvoBotPlugins.reread('wren');
  await press('Save');
  await vi.waitUntil(() => document.body.textContent.includes('Someone changed this server'));
  expect(writes).toEqual([]);
});

test('a server can be saved again after the answer to the first save was lost', async () => {
  const tides = plugin('Tides', {
    ownedByMarketplace: false,
    mcpConfigJson: JSON.stringify({ mcpServers: { Tides: { url: 'https://tides.example' } } }),
  });
  const { host, listing, press } = await openDialog([tides]);
  let isOffline = false;
  const answer = () => {
    if (isOffline) throw new Error('offline');
    return { ...listing };
  };
  Object.assign(host.handlers, {
    getOrvoBotAgentPlugins: answer,
    setOrvoBotAgentPlugins({ plugins: [wanted] }: { plugins: { mcpConfigJson: string }[] }) {
      listing.plugins = [{ ...tides, ...wanted }];
      isOffline = wanted!.mcpConfigJson.includes('new.example');
      return answer();
    },
  });
  const url = await vi.waitUntil(() =>
    [...document.querySelectorAll('input')].find(({ value }) => value === 'https://tides.example'),
  );
  await typeInto(url, 'https://new.example');
  await press('Save');
  await vi.waitUntil(() => document.querySelector('[role="alert"]'), 9000);
  isOffline = false;
  await typeInto(url, 'https://newer.example');
  await press('Save');
  await expect.poll(() => listing.plugins[0]?.mcpConfigJson).toContain('newer');
});

test('a server that couldn’t be removed stays, and its page says so', async () => {
  const tides = plugin('Tides', { ownedByMarketplace: false, mcpConfigJson: '{}' });
  const { client, host, press } = await openDialog([tides]);
  const refuse = () => {
    throw new Error('refused');
  };
  Object.assign(host.handlers, { setOrvoBotAgentPlugins: refuse });
  await press('Remove from Wren');
  const asked = await vi.waitUntil(() => client.alert.shown.get());
  asked.answer(true);
  asked.close();
  await vi.waitUntil(() => document.querySelector('[role="alert"]'), 9000);
});
