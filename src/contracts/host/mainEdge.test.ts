import { expect, test } from 'vitest';
import type { EdgeMethods } from '../../foundation/edge/declaration.ts';
import { validateEdgeArgs } from '../../foundation/edge/edgeArgs.ts';
import { accountIndependentMethods } from './accountIndependentMethods.ts';
import { type MainEdgeMethod, mainRpcEdge } from './mainEdge.ts';

const tables = import.meta.glob<Record<string, unknown>>('./methods/*.ts', { eager: true });

/** What the method's handler gets, or the text with which the call is refused. */
async function argsOrRefusal(method: MainEdgeMethod, args: unknown): Promise<unknown> {
  const { schema } = (mainRpcEdge.methods as EdgeMethods)[method]!;
  const result = await validateEdgeArgs(method, (value) => schema!['~standard'].validate(value), args);
  return result.ok ? result.value : result.failure.detail;
}

test('the edge has each method of each table, and no two tables share one', () => {
  const names = Object.values(tables)
    .flatMap((module) => Object.entries(module))
    .flatMap(([name, table]) => (name.endsWith('Methods') ? Object.keys(table as EdgeMethods) : []));

  expect(Object.keys(mainRpcEdge.methods).sort()).toEqual(names.sort());
});

test('each of the computer’s own methods is a method of the edge', () => {
  expect([...accountIndependentMethods].filter((name) => !(name in mainRpcEdge.methods))).toEqual([]);
});

const personal = { wallet: { kind: 'personal' }, expectedAccountScope: 'a' };
const text = (length: number) => 'x'.repeat(length);
const picture = (kind: string) => ({ kind: 'inline', dataUrl: `data:image/${kind};base64,AA==` });
const card = (...photos: unknown[]) => ({ lineNumber: '+15550100000', photos });
const access = (principal: object) => ({
  serverId: 's',
  expectedStateToken: '',
  entries: [{ principal, role: 'user' }],
});

test.each<[MainEdgeMethod, unknown, string]>([
  ['listMivrenTeamMembers', undefined, 'args: must be object, got undefined'],
  ['listMivrenTeamMembers', { teamId: '4' }, 'args.teamId: must be number, got string'],
  ['getLinkMetadata', { url: 'x', image: 'big' }, 'args.image: must be "card" | "source", got string'],
  ['setOnboardingSeen', { seen: true }, 'args.accountSlot: must be string | null, got undefined'],
  ['openChatPopout', { agentId: 'a', at: { x: 1 } }, 'args.at.y: must be number, got undefined'],
  ['openChatPopout', { agentId: '../a', at: null }, 'args.agentId: must be agent id, got string'],
  [
    'setMivrenPrepaidHardLimit',
    { ...personal, fields: { hardLimit: 2 ** 31, noUsageBasedAllowed: false } },
    'args.fields.hardLimit: must be non-negative int32 dollars, got number',
  ],
  [
    'getMivrenPrepaidSettings',
    { ...personal, wallet: { kind: 'team', teamId: 0 } },
    'args.wallet.teamId: must be positive integer, got number',
  ],
  [
    'updateOrvoBotAgentAccess',
    access({ kind: 'user' }),
    'args.entries.0.principal.userId: must be number, got undefined',
  ],
  [
    'updateOrvoBotAgentAccess',
    access({ kind: 'robot' }),
    'args.entries.0.principal.kind: must be "team" | "user" | "group" | "other_team" | "organization", got string',
  ],
  [
    'runPasskeyCeremony',
    { ceremonyId: 'c', path: '/orvo-bot/passkey/../admin', token: 't' },
    'args.path: must be relative path under /orvo-bot/passkey/, got string',
  ],
  [
    'setMcpToolPermissions',
    { serverId: 's', tools: { send: 'blocked' }, reads: 'blocked' },
    'args.reads: must be "auto_review" | "always_allow" | "needs_approval", got string',
  ],
  [
    'synthesizeSpeech',
    { text: text(1501) },
    'args.text: must be non-blank text of at most 1500 characters, got string',
  ],
  [
    'pushDictationAudio',
    { sessionId: 's', pcm16: new Uint8Array() },
    'args.pcm16: must be non-empty audio bytes, got object',
  ],
  [
    'openOrvoBotMessagingContactCard',
    card(picture('png'), picture('png'), picture('png'), picture('png')),
    'args.photos: must be at most 3 contact photos, got array',
  ],
  [
    'openOrvoBotMessagingContactCard',
    card(picture('svg+xml')),
    'args.photos.0.dataUrl: must be a base64 raster image data URL, got string',
  ],
  [
    'updateMivrenProfilePhoto',
    { accountSlot: 'a', photo: { contentType: 'image/png', bytes: new Uint8Array(2 ** 21 + 1) } },
    'args.photo: must be profile photo: PNG, JPEG, or WebP bytes of at most 2 MB, got object',
  ],
  ['startCredentialMint', { accountUuid: 'a' }, 'args: must be 1Password connection, got object'],
])('%s refuses %o', async (method, args, refusal) => {
  expect(await argsOrRefusal(method, args)).toBe(refusal);
});

const suite = { kind: 'capable', selection: 'not of this kind' };

test.each<[string, MainEdgeMethod, unknown, unknown]>([
  ['a trimmed text', 'openCloudAgent', { ksId: ' ks ', more: 1 }, { ksId: 'ks' }],
  [
    'bytes for a buffer',
    'pushDictationAudio',
    { sessionId: 's', pcm16: new Uint8Array([7]).buffer },
    { sessionId: 's', pcm16: new Uint8Array([7]) },
  ],
  [
    'only the members of the variant',
    'authenticateMcpServer',
    { serverId: 's', connectorSuite: suite },
    { serverId: 's', connectorSuite: { kind: 'capable' } },
  ],
  [
    'only the members of the form that fits',
    'startCredentialMint',
    { serviceAccountToken: 't', accountUuid: 'a' },
    { serviceAccountToken: 't' },
  ],
  [
    'only what a report may tell',
    'reportHeapMetrics',
    { usedBytes: -0, limitBytes: 9, loadedAgents: 1.5, idleMinutesLast15m: 3, url: 'private' },
    { usedBytes: 0, limitBytes: 9, idleMinutesLast15m: 3 },
  ],
])('a handler gets %s', async (_, method, args, expected) => {
  expect(await argsOrRefusal(method, args)).toStrictEqual(expected);
});
