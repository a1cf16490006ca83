import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createClient, createRouterTransport } from '@connectrpc/connect';
import { expect, onTestFinished, test, vi } from 'vitest';
import { mapValues } from '../../../foundation/mapValues.ts';
import type { AccountScope } from '../../../foundation/model/accounts/accountScope.ts';
import {
  OrvoBotToolPermission as Wire,
  type SetOrvoBotMcpToolPermissionsRequest,
} from '../../../proto/duzaziru/v1/user_settings_pb.js';
import { AccountChangedFailure } from '../../accounts/backend/accountClients.ts';
import { UserSettingsService } from '../../bot-services/clients/runtimeSettings.ts';
import { openPendingResets } from './pendingResets.ts';
import { createToolPermissions } from './toolPermissions.ts';

const blocking = (serverId: string, ...disabledTools: string[]) => ({ serverId, disabledTools });

interface Backend {
  permissions?: object;
  mcpSettings?: object;
  set?(change: SetOrvoBotMcpToolPermissionsRequest): object;
  /** Ids of the servers that the user has. */
  listed?: readonly string[];
}

/** A start of the app in which `delete_page` of server 42 is blocked. */
function start(
  { permissions = {}, mcpSettings = {}, set = () => ({}), listed = [] }: Backend,
  resetsFile: string,
) {
  const transport = createRouterTransport(({ service }) =>
    service(UserSettingsService, {
      getOrvoBotMcpToolPermissions: () => permissions,
      getOrvoBotUserMcpSettings: () => mcpSettings,
      setOrvoBotMcpToolPermissions: set,
    }),
  );
  let disabled: Record<string, string[]> = { 42: ['delete_page'] };
  let hasLeft = false;
  let pushes = 0;
  const resets = openPendingResets(resetsFile);
  const rules = createToolPermissions({
    access: {} as never,
    createService: (service) => createClient(service, transport),
    account: {
      hasLeft: () => hasLeft,
      requireHere() {
        if (hasLeft) throw new AccountChangedFailure();
      },
    } as never,
    settings: {
      getMcpDisabledToolsByServerId: () => disabled,
      setMcpDisabledToolsByServerId(next) {
        disabled = mapValues(next, (tools) => [...tools]);
      },
      getToolPermissions: () => undefined,
      setToolPermissions() {},
    },
    registry: {
      resolveDisplayServer: async () => null,
      listServersForDisplay: async () => ({ servers: listed.map((id) => ({ id })) }),
    } as never,
    ruleGates: {} as never,
    unreset: resets.of('ada' as AccountScope),
    keepUnreset: resets.keep,
    pushToBox() {
      pushes++;
    },
  });
  return {
    rules,
    disabled: () => disabled,
    pushes: () => pushes,
    end() {
      hasLeft = true;
    },
  };
}

function makeResetsFile(): string {
  const folder = mkdtempSync(join(tmpdir(), 'rules-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  return join(folder, 'resets.json');
}

test.each([
  [
    'what one of two records lacks',
    { servers: [] },
    { settings: { servers: [blocking('42', 'delete_page')] } },
    { 42: ['delete_page'] },
  ],
  [
    'what either record blocks',
    { servers: [blocking('42', 'delete_page'), blocking('7', 'pay')] },
    { settings: { servers: [blocking('42', 'send')] } },
    { 7: ['pay'], 42: ['delete_page', 'send'] },
  ],
  ['what the only record lacks', { servers: [] }, {}, { 42: ['delete_page'] }],
  ['nothing that a record allows', { servers: [blocking('42')] }, {}, {}],
  ['nothing that both records lack', { servers: [] }, { settings: {} }, {}],
])('tools that stay blocked: %s', async (_, permissions, mcpSettings, expected) => {
  const { rules, disabled, pushes } = start({ permissions, mcpSettings }, makeResetsFile());
  // An answer without rules doesn't say that there are none.
  await expect(rules.save({ serverId: '42', tools: { other: 'blocked' } })).rejects.toThrow('no server');
  await rules.adopt();
  expect(disabled()).toEqual(expected);
  // The rules are read at each start, and a sleeping box is woken only if they have changed.
  const pushed = pushes();
  await rules.adopt();
  expect(pushes()).toBe(pushed);
});

test('a removed server’s rules are deleted from the backend, even if the app quit before that', async () => {
  const resetsFile = makeResetsFile();
  const sent: object[] = [];
  const set = ({ serverId, tools }: SetOrvoBotMcpToolPermissionsRequest) => {
    sent.push({ serverId, tools });
    return { server: { serverId } };
  };
  const begin = () => start({ set }, resetsFile);
  const quit = begin();
  quit.end();
  await quit.rules.reset('42');
  expect(sent).toEqual([]);

  const reset = { serverId: '42', tools: { delete_page: Wire.UNSPECIFIED } };
  // The server was added again meanwhile, and saving its first new rule must not bring back the old ones.
  await begin().rules.save({ serverId: '42', tools: { send: 'blocked' } });
  expect(sent).toEqual([reset, { serverId: '42', tools: { send: Wire.BLOCKED } }]);

  const again = begin();
  again.end();
  await again.rules.reset('42');
  begin().rules.resumeResets();
  await expect.poll(() => sent.slice(2)).toEqual([reset]);
  await expect.poll(() => openPendingResets(resetsFile).of('ada' as AccountScope).size).toBe(0);
});

test.each<[string, (rules: ReturnType<typeof start>['rules']) => unknown]>([
  ['the box is reached', (rules) => rules.resumeResets()],
  ['the rules are read', (rules) => rules.adopt()],
])('a reset left over from the last run spares a server that was added again, when %s', async (_, wake) => {
  const resetsFile = makeResetsFile();
  const quit = start({}, resetsFile);
  quit.end();
  await quit.rules.reset('42');

  const set = vi.fn(() => ({}));
  const { rules, disabled } = start(
    { set, listed: ['42'], permissions: { servers: [blocking('42', 'pay')] } },
    resetsFile,
  );
  await wake(rules);
  await rules.adopt();
  expect(set).not.toHaveBeenCalled();
  expect(disabled()).toEqual({ 42: ['pay'] });
});
