import { once } from 'node:events';
import { createServer, type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { afterEach, beforeEach, expect, onTestFinished, test } from 'vitest';
import { realClock } from '../../../foundation/clock.ts';
import type { BotRecipe } from '../../../foundation/model/bots/botRecipe.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { botIds } from '../../../local-cloud/world/setup/startingIds.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { toActionFailure } from '../server-bots/actions/actionFailure.ts';
import { createServerRosters } from '../server-bots/serverRosters.ts';
import { skillPublishActions } from '../skill-publishing/skillPublishActions.ts';
import { fetchBotRecipe, RECIPE_BYTE_LIMIT } from './fetchBotRecipe.ts';
import { publicTemplateHandlers } from './publicTemplate.ts';
import { templateActions } from './templateActions.ts';

let bench: BackendBench;
beforeEach(async () => {
  bench = await openBackendBench();
  await bench.cloud.control.setHabits({ newAccounts: { bots: 'everyday' } });
  await bench.signIn('ada@example.test');
});
afterEach(() => bench.close());

const photoOf = () => null;
const requests = {
  ...templateActions({
    rosters: createServerRosters({ clock: realClock, photoOf }),
    photoOf,
    language: () => 'en',
  }),
  ...skillPublishActions({ isOn: () => true }),
};
/** The answer, or the failure as the coordinator would hear it. */
const ask = (method: string, args: object) =>
  requests[method]!(args, { access: bench.access, signal: new AbortController().signal }).catch(
    toActionFailure,
  ) as Promise<Record<string, unknown> & { shareId: string; pluginId: string }>;
const open = (shareId: string) => publicTemplateHandlers(bench.access).getPublicBotTemplate({ shareId });
const pipsTemplate = () => ask('getBotTemplateForSourceAgent', { sourceAgentId: botIds.pip });
const becomeStranger = async () => {
  await bench.cloud.control.setHabits({ newAccounts: {} });
  await bench.signIn('bob@example.test');
};

test('a link gives another account the active version, and only one Bot however often it is used', async () => {
  const { shareId } = await pipsTemplate();
  expect(await ask('getBotTemplateVersion', { shareId, version: 1 })).toMatchObject({
    active: false,
    skills: [],
  });
  await becomeStranger();
  const found = await open(shareId);
  expect(found).toMatchObject({
    expectedActiveVersion: 2,
    view: { creatorName: 'Ada', skills: [{ name: 'Sowing calendar' }] },
  });
  expect(JSON.stringify(found)).not.toContain(botIds.pip);

  const wanted = { shareId, agentId: 'mine', name: 'Pip', expectedActiveVersion: 2 };
  for (const _ of [1, 2])
    expect(await ask('createAgentFromTemplate', wanted)).toMatchObject({
      agent: { id: 'mine', name: 'Pip' },
    });
  const outdated = { ...wanted, agentId: 'other', expectedActiveVersion: 1 };
  expect(await ask('createAgentFromTemplate', outdated)).toMatchObject({ failureCode: 'server/refused' });
  expect(await ask('createAgentFromTemplate', { ...outdated, importEntry: 'auto_open_link' })).toMatchObject({
    failureCode: 'bot-template/auto-open-refused',
  });

  // People with the link may only read.
  await ask('deleteBotTemplate', { shareId });
  expect(await ask('publishBotTemplate', { shareId, version: 1 })).toMatchObject({
    failureCode: 'bot-template/not-found',
  });
  expect(await open(shareId)).toMatchObject({ expectedActiveVersion: 2 });
});

test.each([
  ['setBotTemplateVisibility', 'access-denied', 'bot_template_import_access_denied'],
  ['deleteBotTemplate', 'not-found', 'bot-template/not-found'],
])('after %s, a stranger is refused', async (method, reason, failureCode) => {
  const { shareId } = await pipsTemplate();
  await ask(method, { shareId, visibility: 'team' });
  await becomeStranger();
  expect(await open(shareId)).toEqual({ kind: 'refused', reason });
  const wanted = { shareId, agentId: 'mine', name: 'Pip', expectedActiveVersion: 2 };
  expect(await ask('createAgentFromTemplate', wanted)).toMatchObject({ failureCode });
});

async function serve(listener: RequestListener) {
  const server = createServer(listener).listen(0, '127.0.0.1');
  await once(server, 'listening');
  onTestFinished(() => server.close().closeAllConnections());
  return `http://127.0.0.1:${(server.address() as AddressInfo).port}/`;
}

test.each<[string, RequestListener, string]>([
  ['a redirect', (_, reply) => reply.writeHead(302, { location: '/else' }).end(), 'recipe GET failed'],
  ['an endless body', (_, reply) => reply.write(Buffer.alloc(RECIPE_BYTE_LIMIT + 1)), 'recipe GET failed'],
  ['a refusal', (_, reply) => reply.writeHead(403).end(), 'recipe GET failed with 403'],
  ['other JSON', (_, reply) => reply.end('{"profile":{}}'), 'recipe body is not a Bot recipe'],
])('%s isn’t taken for a recipe', async (_, listener, message) => {
  await expect(fetchBotRecipe(await serve(listener))).rejects.toMatchObject({
    name: 'BotRecipeFetchError',
    message,
  });
});

test('unknown fields of a recipe are dropped', async () => {
  const plugin = { pluginId: '1', name: 'Mail', description: '' };
  const recipe: BotRecipe = {
    profile: { name: 'A', description: '' },
    memory: [],
    skills: [],
    routines: [],
    plugins: [plugin],
  };
  const leaky = { ...recipe, secrets: ['hunter2'], plugins: [{ ...plugin, variables: { KEY: 'hunter2' } }] };
  expect(await fetchBotRecipe(await serve((_, reply) => reply.end(JSON.stringify(leaky))))).toEqual(recipe);
});

const pack = {
  teamId: 7,
  name: 'tide-table',
  displayName: 'Tide table',
  description: '',
  pluginTarGzBase64: 'AAAA',
};
const selection = { kind: 'publish', teamId: 7, skillName: 'Tide Table' };
const refused = { status: 'refused', failureCode: 'skill-publish/refused' };
const countOf = async (call: string) => (await bench.cloud.control.calls({ call })).length;

test('a skill pack that doesn’t match the user’s selection is never uploaded', async () => {
  const { pluginId } = await ask('publishSkillPack', { selection, pack });
  const huge = Buffer.alloc(11 * 1024 * 1024).toString('base64');
  for (const chosen of [selection, { kind: 'sync', pluginId }])
    for (const wrong of [{ teamId: 8 }, { name: 'other' }, { pluginTarGzBase64: huge }])
      expect(await ask('publishSkillPack', { selection: chosen, pack: { ...pack, ...wrong } })).toMatchObject(
        refused,
      );
  expect(await ask('publishSkillPack', { selection: { kind: 'sync', pluginId: '5' }, pack })).toMatchObject({
    failureCode: 'skill-publish/plugin-removed',
  });
  await bench.cloud.control.setFault({ call: 'GetPlugin', times: 1, does: backendRefusal('unimplemented') });
  expect(await ask('publishSkillPack', { selection: { kind: 'sync', pluginId }, pack })).toMatchObject({
    status: 'unavailable',
  });
  expect(await countOf('PublishPlugin')).toBe(1);
});

test('a skill is unpublished only when the box names the selected plugin in its team', async () => {
  const { pluginId } = await ask('publishSkillPack', { selection, pack });
  const restore = {
    kind: 'restore',
    selection: { pluginId },
    ...(await ask('checkSkillUnpublish', { pluginId })),
  };
  for (const boxTarget of [
    { pluginId: '5', teamId: 7 },
    { pluginId, teamId: 8 },
  ])
    expect(await ask('unpublishSkillPlugin', { ...restore, boxTarget })).toMatchObject(refused);
  expect(await countOf('UnpublishPlugin')).toBe(0);
  expect(await ask('unpublishSkillPlugin', { ...restore, boxTarget: { pluginId, teamId: 7 } })).toBeNull();
  expect(await ask('checkSkillUnpublish', { pluginId })).toMatchObject({
    failureCode: 'skill-publish/plugin-removed',
  });
});
