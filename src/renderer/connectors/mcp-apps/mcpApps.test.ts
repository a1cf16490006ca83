import { expect, test, vi } from 'vitest';
import type { McpAppToolReply } from '../../../contracts/coordinator/mcpApps.ts';
import { createMcpAppActivationGate } from './activationGate.ts';
import type { FrameContext } from './answerRequest.ts';
import { mcpAppFrameGlobals } from './appGlobals.ts';
import { callAppTool } from './callAppTool.ts';
import { readMcpAppFrameMessage } from './readMessage.ts';

function openGate() {
  const now = { ms: 100_000 };
  const user = { isActive: true };
  const gate = createMcpAppActivationGate({
    nowMs: () => now.ms,
    isUserActive: () => user.isActive,
    bridgeKey: 'key',
  });
  const touch = (key = 'key', activatedAtMs = now.ms) => gate.record({ key, activatedAtMs });
  return { gate, now, user, touch };
}

test('an app counts as activated for five seconds after a press in it, until a new document loads', () => {
  const { gate, now, user, touch } = openGate();
  touch('another frame’s');
  expect(gate.isUserActivated()).toBe(false);
  touch('key', now.ms + 60_000);
  expect([gate.isUserActivated(), gate.mayOpenLink(), gate.mayOpenLink()]).toEqual([true, true, false]);
  user.isActive = false;
  expect(gate.isUserActivated()).toBe(false);
  user.isActive = true;
  now.ms += 5000;
  expect(gate.isUserActivated()).toBe(false);
  touch();
  gate.documentStarted();
  expect(gate.isUserActivated()).toBe(false);
});

test('each press activates one tool call, ten in five seconds at most, not counting unneeded ones', () => {
  const { gate, now, touch } = openGate();
  touch();
  expect([gate.claim('look'), gate.claim('buy')]).toEqual([true, false]);
  gate.settle('look', true, { usedActivation: false });
  expect([gate.claim('look'), gate.claim('buy'), gate.claim('buy')]).toEqual([false, true, false]);
  const claimAfterTouch = () => {
    touch();
    return gate.claim('buy');
  };
  expect(Array.from({ length: 10 }, claimAfterTouch)).toEqual([...Array(9).fill(true), false]);
  now.ms += 5000;
  expect(claimAfterTouch()).toBe(true);
});

test('an unused press returned by one tool isn’t granted again after a newer press', () => {
  const { gate, touch } = openGate();
  touch();
  gate.claim('look');
  touch();
  expect(gate.claim('buy')).toBe(true);
  gate.settle('look', true, { usedActivation: false });
  expect(gate.claim('sell')).toBe(false);
});

test('a tool that turns out to need a press is called again with it, if there was one', async () => {
  const { gate, touch } = openGate();
  const refusal = { error: 'Press first', code: 'needs_activation', usedActivation: false };
  const answers: McpAppToolReply[] = [{ resultJson: '{"at":1}', usedActivation: false }, refusal];
  const callTool = vi.fn(
    async (): Promise<McpAppToolReply> => answers.shift() ?? { resultJson: '{"at":2}', usedActivation: true },
  );
  const call = () =>
    callAppTool({ kind: 'call-tool', id: 1, toolName: 'plan', argumentsJson: '{}' }, gate, callTool);
  touch();
  expect(await call()).toMatchObject({ result: { at: 1 } });
  expect(await call()).toMatchObject({ result: { at: 2 } });
  const claimed = callTool.mock.calls.map(
    ([given]: unknown[]) => (given as { userActivated: boolean }).userActivated,
  );
  expect(claimed).toEqual([true, false, true]);
  gate.documentStarted();
  answers.push(refusal);
  expect(await call()).toMatchObject({ kind: 'reject', message: 'Press first' });
});

const notice = (method: string, params: object) => ({ jsonrpc: '2.0', method, params });
const size = (height: unknown) => notice('ui/notifications/size-changed', { height });
const request = (method: string, params = {}) => ({ ...notice(method, params), id: 7 });

test.each([
  ['a size between two pixels', size(799.2), [{ kind: 'resize', heightPx: 800 }]],
  ['a size beyond the largest', size(1200), [{ kind: 'resize', heightPx: 800 }]],
  ['no size', size(0), []],
  ['a size that is none', size('1'), []],
  [
    'a request for full screen',
    request('ui/request-display-mode', { mode: 'fullscreen' }),
    [{ kind: 'respond', id: 7, result: { displayMode: 'inline' } }],
  ],
  [
    'a link without a touch',
    request('ui/open-link', { url: 'https://a.example' }),
    [expect.objectContaining({ kind: 'reject' })],
  ],
  [
    'an unknown method',
    request('ui/take-over'),
    [{ kind: 'reject', id: 7, code: -32601, message: 'Unsupported method: ui/take-over' }],
  ],
  ['an unknown notice', notice('ui/take-over', {}), []],
  ['something that is no message', 'hello', []],
])('the answer to an app that sends %s', (_, message, expected) => {
  const context = { getHostContext: () => ({}), isFrameActivated: () => false } as unknown as FrameContext;
  expect(readMcpAppFrameMessage(message, context)).toEqual(expected);
});

test('invalid arguments or results of a tool call reach the app as empty', () => {
  const globals = mcpAppFrameGlobals({
    toolArgumentsJson: '{',
    toolResultJson: '{"structuredContent":[1],"_meta":{"a":1}}',
  });
  expect(globals).toMatchObject({ toolInput: {}, toolOutput: null, toolResponseMetadata: { a: 1 } });
});
