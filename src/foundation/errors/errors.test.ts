import { once } from 'node:events';
import { readFileSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { ConnectError } from '@connectrpc/connect';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { isBackendUnreachable } from './backendUnreachable.ts';
import { installEdgeFailureReporter, reportDesktopEdgeFailure } from './edgeFailures.ts';
import { findNetworkErrorCode, findSystemErrno, isMissingPathError } from './errorCause.ts';
import { errorClassText, errorLogTag } from './errorText.ts';
import { installInvariantReporter, invariant, TambInvariantViolation } from './invariant.ts';
import { redactErrorPaths, redactedErrorMessage } from './redactPaths.ts';
import { TambError, tambErrorTags, tambErrorWireCode } from './tambError.ts';

function failureOf(run: () => unknown): Error {
  try {
    run();
  } catch (error) {
    return error as Error;
  }
  throw new Error('nothing failed');
}

const missing = failureOf(() => readFileSync('/nowhere/at/all/$&.json'));

test('a system error code is found among an error’s causes, and a loop of causes ends', () => {
  const behind = new TypeError('fetch failed', { cause: new Error('read', { cause: missing }) });
  expect([findSystemErrno(behind), isMissingPathError(behind)]).toEqual(['ENOENT', true]);
  expect(findNetworkErrorCode({ code: 7, cause: { code: 'UND_ERR_SOCKET' } })).toBe('UND_ERR_SOCKET');

  const loop = new Error('loop');
  loop.cause = { cause: loop };
  expect(findSystemErrno(loop)).toBeUndefined();
});

test('a connection that is closed without an answer counts as an unreachable backend', async () => {
  const server = createServer((socket) => void socket.once('data', () => socket.end())).listen(
    0,
    '127.0.0.1',
  );
  onTestFinished(() => void server.close());
  await once(server, 'listening');
  const call = fetch(`http://127.0.0.1:${(server.address() as AddressInfo).port}`);
  expect(isBackendUnreachable(await call.catch((error: unknown) => ConnectError.from(error)))).toBe(true);
});

test.each([
  [new TypeError('x', { cause: missing }), 'TypeError (ENOENT)', 'TypeError (ENOENT)'],
  [Object.assign(new Error('x'), { code: 'edge/denied' }), 'Error (edge/denied)', 'Error'],
  [Object.assign(new Error('x'), { name: '' }), 'Error', 'Error'],
  ['a text', 'string', 'string'],
])('%o is tagged %s', (thrown, logTag, classText) => {
  expect([errorLogTag(thrown), errorClassText(thrown)]).toEqual([logTag, classText]);
});

test('an error is shown without the folders of its files', () => {
  const redacted = redactErrorPaths(missing) as NodeJS.ErrnoException;
  expect(redacted.message).toBe("ENOENT: no such file or directory, open '$&.json'");
  expect(redacted.stack).not.toContain('nowhere');
  expect(redacted).toMatchObject({ code: 'ENOENT', syscall: 'open' });
  expect(redacted).not.toHaveProperty('path');

  const renamed = Object.assign(new Error("rename '/a/b' -> '/a/b/c'"), { path: '/a/b', dest: '/a/b/c' });
  expect(redactedErrorMessage(renamed)).toBe("rename 'b' -> 'c'");
  const plain = new Error('/a/b');
  expect(redactErrorPaths(plain)).toBe(plain);
});

test('only registered fields with valid values become error tags', () => {
  const failure = { ...TambError.gatewayAccessDenied({ httpStatus: 403 }), path: '/home/ann' };
  expect(tambErrorTags(failure)).toEqual({
    error_code: tambErrorWireCode(failure),
    error_domain: 'gateway',
    error_retryable: 'false',
    http_status: '403',
  });
  const callback = TambError.connectorOauthCallbackFailed({
    reason: 'see http://x',
    oauthErrorSubtype: 'a_b',
  });
  expect(tambErrorTags(callback)).toMatchObject({ oauth_error_subtype: 'a_b' });
  expect(tambErrorTags(callback)).not.toHaveProperty('reason');

  for (const unknown of [{ code: 'TAMB-E9999', httpStatus: 403 }, { code: 'toString' }, {}])
    expect(tambErrorTags(unknown)).toEqual({
      error_code: 'TAMB-E0001',
      error_domain: 'unknown',
      error_retryable: 'false',
    });
});

test('a broken invariant reports where it failed, but not its message', () => {
  const reports: unknown[] = [];
  const uninstall = installInvariantReporter((report) => reports.push(report));
  const violation = failureOf(function checkBalance() {
    invariant(false, () => 'balance\n    at risk: 12');
  });
  expect(violation).toBeInstanceOf(TambInvariantViolation);
  expect(reports).toEqual([
    { name: 'TambInvariantViolation', frame: expect.stringMatching(/^at checkBalance .*errors\.test/) },
  ]);

  expect(() => installInvariantReporter(() => {})).toThrow('a reporter is already installed');
  uninstall();
  const uninstallNewer = installInvariantReporter(() => {});
  uninstall();
  expect(() => installInvariantReporter(() => {})).toThrow(TambInvariantViolation);
  uninstallNewer();
});

// Other test files of this process may have left failures waiting.
beforeEach(() => installEdgeFailureReporter(null));
afterEach(() => installEdgeFailureReporter(null));

test('failures are kept as error classes until a consumer is installed, and reporting never throws', () => {
  reportDesktopEdgeFailure('startup', 'code-cache-read', missing);
  reportDesktopEdgeFailure('startup', 'code-cache-read', Object.assign(new Error('x'), { name: 'a b' }));
  const consumer = vi.fn(() => {
    throw new Error('full');
  });
  installEdgeFailureReporter(consumer);
  reportDesktopEdgeFailure('media', 'write', null);
  expect(consumer.mock.calls).toEqual([
    ['startup', 'code-cache-read', 'Error (ENOENT)'],
    ['startup', 'code-cache-read', 'Error'],
    ['media', 'write', 'object'],
  ]);
});
