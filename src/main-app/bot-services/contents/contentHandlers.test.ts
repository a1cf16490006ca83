import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { BOT_CONTENT_REFUSALS } from '../../../contracts/host/botContents.ts';
import { type LibraryPin, PINNED_BOT_GONE } from '../../../contracts/host/libraryPin.ts';
import type { ArgsOf, MainEdgeMethod, ResultOf } from '../../../contracts/host/mainEdge.ts';
import {
  DELEGATED_AUTH_REFUSED,
  LENDING_WARNING_VERSION,
} from '../../../foundation/model/connectors/delegatedAuthRefusal.ts';
import { createRunCount } from '../../../foundation/tasks/runCount.ts';
import { backendRefusal } from '../../../local-cloud/serving/faults.ts';
import { botIds, seededId } from '../../../local-cloud/world/setup/startingIds.ts';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { runForCaller } from '../../accounts/backend/callers.ts';
import { type BackendBench, openBackendBench } from '../../accounts/backend/testing/backendBench.ts';
import { contentHandlers } from './contentHandlers.ts';

const agentId = botIds.server;
const onAutoReviewChanged = vi.fn();
const onUploadProgress = vi.fn();
const uploads = createRunCount();
let bench: BackendBench;
let ada: string;
let host: { [Method in MainEdgeMethod]: (args?: ArgsOf<Method>) => Promise<ResultOf<Method>> };
beforeEach(async () => {
  bench = await openBackendBench();
  ada = await bench.signIn('ada@example.test');
  const rosters = { outdatedBy: <Answer>(change: Promise<Answer>) => change };
  const deps = {
    access: bench.access,
    rosters,
    uploads,
    readTimeZone: () => 'Europe/Oslo',
    onAutoReviewChanged,
    onUploadProgress,
  };
  host = contentHandlers(deps) as typeof host;
});
afterEach(() => bench.close());

const failOnce = (call: string, code: Parameters<typeof backendRefusal>[0]) =>
  bench.cloud.control.setFault({ call, times: 1, does: backendRefusal(code) });

test('an invalid published Bot doesn’t hide the others', async () => {
  const { featuredListings, listings } = await host.listPublicBotMarketplace();
  const slugs = [...featuredListings, ...listings].map(({ slug }) => slug);
  expect(slugs).toEqual(expect.arrayContaining(['trip-planner-1', 'inbox-keeper-2']));
  expect(slugs).not.toContain('unfinished');
});

test('secrets and plugin keys can be saved, and are never shown again', async () => {
  const secret = { serverId: agentId, description: '', value: 'hunter2-hunter2' };
  for (const name of ['KEPT', 'GONE']) await host.putOrvoBotSecret({ ...secret, name });
  await expect(host.putOrvoBotSecret({ ...secret, name: 'low' })).rejects.toMatchObject({
    code: BOT_CONTENT_REFUSALS.secret,
  });
  await host.deleteOrvoBotSecret({ serverId: agentId, name: 'GONE' });
  expect(await host.listOrvoBotSecrets({ serverId: agentId })).toMatchObject([{ name: 'KEPT' }]);

  const pluginId = '9007199254740993';
  const inline = {
    kind: 'inline',
    name: 'own',
    displayName: '',
    description: '',
    mcpConfigJson: '"hunter2"',
  } as const;
  await host.setOrvoBotAgentPlugins({
    agentId,
    plugins: [{ kind: 'config-update', pluginId, mcpConfigJson: '{}' }, inline],
  });
  await host.setOrvoBotAgentPluginVariables({ agentId, pluginId, variables: { KEY: 'hunter2' } });
  await host.attachOrvoBotAgentDelegatedCredential({ agentId, pluginId, acknowledgedWarningVersion: 1 });
  const { plugins } = await host.getOrvoBotAgentPlugins({ agentId });
  expect(plugins).toMatchObject([
    { pluginId, variableNames: ['KEY'], credential: { source: 'delegated', delegated: { state: 'active' } } },
    { name: 'own', credential: { delegated: null } },
  ]);
  expect(plugins[0]).not.toHaveProperty('variablesJson');
  const returned = await host.removeOrvoBotAgentDelegatedCredential({ agentId, pluginId });
  expect(returned.plugins[0]?.credential?.source).toBe('per_user');
  expect(JSON.stringify(await bench.cloud.control.calls())).not.toContain('hunter2');
});

test.each([
  ['4102', LENDING_WARNING_VERSION, 'no_login'],
  ['4102', LENDING_WARNING_VERSION - 1, 'warning_outdated'],
  ['4100', LENDING_WARNING_VERSION, 'not_hosted_oauth'],
])('lending an account of plugin %s under warning %i is refused as %s', async (pluginId, version, detail) => {
  await host.setOrvoBotAgentPlugins({ agentId, plugins: [{ kind: 'plugin', pluginId }] });
  await expect(
    host.attachOrvoBotAgentDelegatedCredential({ agentId, pluginId, acknowledgedWarningVersion: version }),
  ).rejects.toMatchObject({ code: DELEGATED_AUTH_REFUSED, detail });
});

test('files are uploaded, made private and removed; a refused upload is never finished', async () => {
  const upload = (fileName: string, ...bytes: number[]) =>
    host.uploadOrvoBotAgentFile({
      agentId,
      fileName,
      contentType: 'text/plain',
      bytes: Uint8Array.from(bytes),
    });
  await failOnce('/parts/1', 'permission_denied');
  await expect(upload('refused', 1)).rejects.toThrow('HTTP 403');
  expect(await bench.cloud.control.calls({ call: 'FinishOrvoBotAgentFileUpload' })).toEqual([]);
  for (const name of ['../up', '.hidden', 'two\nlines'])
    await expect(upload(name, 1)).rejects.toThrow('that name');

  const [kept] = [await upload('kept', 1, 2), await upload('gone', 4), await upload('own', 3)];
  await host.deleteOrvoBotAgentFile({ agentId, name: 'gone' });
  await host.makeOrvoBotAgentFilePrivate({ agentId, name: 'own' });
  expect(await host.listOrvoBotAgentFiles({ agentId })).toEqual({
    files: [kept],
    totalBytes: 2,
    canEdit: true,
  });
  const [own] = (await host.listOrvoBotUserStoreFiles({ agentId })).files;
  await host.deleteOrvoBotUserStoreFile({ agentId, path: own!.path });
  expect(await host.listOrvoBotUserStoreFiles({ agentId })).toEqual({ files: [] });
});

test('an upload reports its progress, and leaves no file if it is cancelled', async () => {
  const file = {
    agentId,
    fileName: 'big',
    contentType: '',
    bytes: new Uint8Array(2_000_000),
    progressKey: 'key',
  };
  onUploadProgress.mockImplementation(({ fraction }) => {
    if (fraction > 0.5) void host.cancelOrvoBotAgentFileUpload({ progressKey: 'key' });
  });
  await expect(host.uploadOrvoBotAgentFile(file)).rejects.toThrow();
  expect((await host.listOrvoBotAgentFiles({ agentId })).files).toEqual([]);
  onUploadProgress.mockReset();
  expect(await host.uploadOrvoBotAgentFile(file)).toMatchObject({ sizeBytes: 2_000_000 });
});

test('an upload ends with its account', async () => {
  const { control } = bench.cloud;
  let next: Promise<void> | undefined;
  const changeAccount = () => bench.signIn('bob@example.test').then(control.clearFaults);
  onUploadProgress.mockImplementation(() => (next ??= changeAccount()));
  const file = { agentId, fileName: 'big', contentType: '', bytes: new Uint8Array(2_000_000) };
  await control.setFault({ call: '/parts/1', does: { kind: 'hold-reply' } });
  const upload = runForCaller(ada, () => host.uploadOrvoBotAgentFile(file));
  await expect(upload).rejects.toThrow(AccountChangedFailure);
  onUploadProgress.mockReset();
  expect(await control.calls({ call: 'FinishOrvoBotAgentFileUpload' })).toEqual([]);
});

test('skills are added, changed, removed and moved to the user; a name is taken once', async () => {
  for (const name of ['kept', 'gone', 'moved'])
    await host.addOrvoBotAgentSkill({ agentId, name, content: 'old' });
  await expect(host.addOrvoBotAgentSkill({ agentId, name: 'Kept', content: 'other' })).rejects.toMatchObject({
    code: BOT_CONTENT_REFUSALS.skill,
  });
  await host.updateOrvoBotAgentSkill({ agentId, name: 'kept', content: 'new' });
  await host.removeOrvoBotAgentSkill({ agentId, name: 'gone' });
  const { skillId } = await host.makeOrvoBotAgentSkillPrivate({ agentId, name: 'moved' });
  expect(await host.getOrvoBotAgentTemplateSkills({ agentId })).toMatchObject([
    { name: 'kept', body: 'new' },
  ]);
  expect((await host.getOrvoBotUserSkills()).skills.at(-1)).toMatchObject({ id: skillId, name: 'moved' });
});

test('making a Bot’s skill private doesn’t add it to the user’s library twice', async () => {
  const before = (await host.getOrvoBotUserSkills()).skills;
  const { id, name, body } = before[0]!;
  await host.addOrvoBotAgentSkill({ agentId, name, content: body });
  expect(await host.makeOrvoBotAgentSkillPrivate({ agentId, name })).toEqual({ skillId: id });
  expect((await host.getOrvoBotUserSkills()).skills).toEqual(before);
});

test('people who can only use a teammate’s Bot may read what it knows, and nothing else', async () => {
  await bench.cloud.control.setHabits({ newAccounts: { bots: 'everyday' } });
  await bench.signIn('bea@example.test');
  const bot = { agentId: botIds.ledger };
  const [skill, file] = [
    { ...bot, name: 'chase-an-invoice', content: 'x' },
    { ...bot, name: 'Invoices 2026.csv' },
  ];
  const attempts = await Promise.allSettled([
    host.getBotAnalytics(bot),
    host.listBotReviewItems({ ...bot, statuses: [], limit: 9 }),
    host.addOrvoBotAgentSkill({ ...skill, name: 'new' }),
    host.updateOrvoBotAgentSkill(skill),
    host.removeOrvoBotAgentSkill(skill),
    host.makeOrvoBotAgentSkillPrivate(skill),
    host.uploadOrvoBotAgentFile({ ...bot, fileName: 'a', contentType: '', bytes: new Uint8Array(1) }),
    host.deleteOrvoBotAgentFile(file),
    host.setOrvoBotAgentPlugins({ ...bot, plugins: [] }),
    host.attachOrvoBotAgentDelegatedCredential({
      ...bot,
      pluginId: '4116',
      acknowledgedWarningVersion: LENDING_WARNING_VERSION,
    }),
    host.setOrvoBotAgentPluginVariables({ ...bot, pluginId: '4116', variables: { serviceKey: 'x' } }),
    host.putOrvoBotSecret({ serverId: bot.agentId, name: 'KEY', description: '', value: 'hunter2-hunter2' }),
    host.makeOrvoBotAgentFilePrivate(file),
  ]);
  for (const attempt of attempts)
    expect(attempt).toMatchObject({ reason: { message: expect.stringContaining('Only those who manage') } });
  expect(await host.listOrvoBotAgentFiles(bot)).toMatchObject({
    canEdit: false,
    files: [{ name: file.name }],
  });
  expect(await host.getOrvoBotAgentTemplateSkills(bot)).toMatchObject([{ name: skill.name }]);
});

test('every kind of pin is read back as it was saved', async () => {
  const app: LibraryPin = { kind: 'app', key: 'a' };
  const pins: LibraryPin[] = [
    { kind: 'page', page: { kind: 'document', storeId: 's', documentId: 'd' } },
    { kind: 'media', media: { kind: 'link', url: 'https://a.test/', timestampMs: null } },
    { kind: 'media', media: { kind: 'video', source: '/v.mp4', name: 'v', timestampMs: 0 } },
    { kind: 'external-doc', key: 'a' },
  ];
  expect(await host.mergeLibraryPins({ agentId, pins })).toBe('absent');
  const ofNobody = host.setLibraryPin({ agentId: 'nobody', pin: app, isPinned: true });
  await expect(ofNobody).rejects.toMatchObject({ code: PINNED_BOT_GONE });
  await host.setLibraryPin({ agentId, pin: app, isPinned: true });
  expect(await host.mergeLibraryPins({ agentId, pins })).toEqual([app, ...pins]);
  await host.setLibraryPin({ agentId, pin: app, isPinned: false });
  expect(await host.listLibraryPins({ agentId })).toEqual(pins);
});

test('a review item is approved or rejected as asked, and only once', async () => {
  const pending = () => host.listBotReviewItems({ agentId, statuses: ['pending'], limit: 10 });
  expect(await pending()).toMatchObject([
    {
      change: { kind: 'memory', action: 'write' },
      reviewedAtMs: null,
      content: { kind: 'memory', text: expect.stringContaining('Monday') },
    },
    { change: { kind: 'skill', action: 'add', name: 'weekly-report' } },
  ]);
  const decide = (itemId: string, decision: 'approve' | 'reject') =>
    host.resolveBotReviewItem({ agentId, itemId, decision });
  expect(await decide('review-memory', 'approve')).toMatchObject({ status: 'approved', content: null });
  expect(await decide('review-skill', 'reject')).toMatchObject({ status: 'rejected', reviewedByUserId: 1 });
  expect(await pending()).toEqual([]);
  expect(await host.getBotSharedMemories({ agentId })).toMatchObject({ memoryCount: 1 });
});

test('a Bot can be made read-only, and pages also hear of a change that failed', async () => {
  const setReadOnly = () => host.setBotAutoReview({ agentId, autoReview: { approvalMode: 'read-only' } });
  await failOnce('SetOrvoBotAgentAutoReview', 'unavailable');
  await expect(setReadOnly()).rejects.toThrow();
  expect(onAutoReviewChanged.mock.calls).toEqual([[agentId]]);
  await setReadOnly();
  const [, sent] = await bench.cloud.control.calls({ call: 'SetOrvoBotAgentAutoReview' });
  expect(JSON.stringify(sent?.body)).toContain('READ_ONLY');
});

test('routines can be switched on and off, and a failed write says so in its answer', async () => {
  const named = { agentId, automationId: seededId('weekly-report') };
  await host.setTeamBotAutomationEnabled({ ...named, isEnabled: false });
  await host.setTeamBotAutomationForTeam({ ...named, forTeam: true });
  await host.setTeamBotCollaboratorAutomationCreation({ agentId, allow: true });
  expect(await host.listTeamBotAutomations({ agentId })).toMatchObject({
    policy: { allowCollaboratorCreation: true },
    automations: [
      {
        isEnabled: false,
        isTeamAutomation: true,
        nextRunAt: null,
        record: { id: seededId('weekly-report'), viewerCapabilities: { canToggle: true, canDelete: true } },
      },
    ],
  });
  expect(
    await host.setTeamBotAutomationEnabled({ agentId, automationId: 'x', isEnabled: true }),
  ).toMatchObject({ kind: 'failed', reason: 'not_found' });
  expect(await host.listTeamBotAutomations({ agentId: botIds.box })).toEqual({ kind: 'unavailable' });
});

test('an inbox is made once; an account without inboxes finds them unavailable', async () => {
  const create = () => host.createOrvoBotEmailInbox({ username: 'ada', displayName: 'Ada' });
  const inbox = await create();
  await expect(create()).rejects.toMatchObject({
    code: BOT_CONTENT_REFUSALS.inbox,
    detail: 'That address is taken.',
  });
  expect(await host.listOrvoBotEmailInboxes()).toEqual([inbox]);
  await failOnce('ListOrvoBotEmailInboxes', 'permission_denied');
  await expect(host.listOrvoBotEmailInboxes()).rejects.toMatchObject({
    code: 'source/capability-unavailable',
  });
});
