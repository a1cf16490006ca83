import { expect, test } from 'vitest';
import { networkRefusalOf } from '../../../../foundation/mcp/networkRefusals.ts';
import type { McpStatusDetail } from '../../../../foundation/mcp/serverStatus.ts';
import { mcpConfigFailureText, mcpStatusText, signInRefusalText } from './connectorTexts.ts';
import { classifyMcpServerError } from './serverErrors.ts';

test.each([
  [' MCP server exited ', 'exited'],
  ['MCP server exited; code 1, spawn x ENOENT', 'exited'],
  ['non-JSON-RPC output on stdout before initialize: hello', 'stdout_noise'],
  ['spawn uvx ENOENT', 'spawn_enoent'],
  ['Error: spawn /opt/tool EACCES', 'spawn_permissions'],
  ['spawn tool E2BIG', 'spawn_other'],
  ['npx MCP-Remote: Connection closed', 'mcp_remote_upstream'],
  ['Connection closed after it timed out', 'handshake_closed'],
  ['Request timed out', 'handshake_timeout'],
])('"%s" is classed as %s', (failure, expected) => {
  expect(classifyMcpServerError(failure)).toBe(expected);
});

const refusal = networkRefusalOf('ECONNREFUSED <beta>', 'blockedSite');

const failed = (technicalDetail?: string, reason?: string): McpStatusDetail => ({
  kind: 'failed_to_load',
  ...(technicalDetail && { technicalDetail }),
  ...(reason && { reason }),
});

test.each<[McpStatusDetail, string | null]>([
  [{ kind: 'grant_required' }, null],
  [{ kind: 'authentication_required' }, 'Sign in to use it.'],
  [{ kind: 'authentication_required', message: 'Your token has expired.' }, 'Your token has expired.'],
  [failed(undefined, 'waiting_for_approval'), 'It’s waiting for your admin’s approval.'],
  [failed('getaddrinfo ENOTFOUND crm.example'), 'There is no server at its address.'],
  [failed('The server is being updated.'), 'The server is being updated.'],
  [failed('Your team blocks it: see Team > Network.'), 'Your team blocks it: see Team > Network.'],
  [failed(refusal), refusal],
  [failed('tag beta', 'tag_not_permitted'), 'tag beta'],
  [failed('spawn uvx ENOENT'), 'Its command isn’t installed on your Bot’s computer.'],
  [failed('{"code":-32000}'), 'Couldn’t reach it: {"code":-32000}'],
  [failed('TypeError: x is undefined.'), 'Couldn’t reach it: TypeError: x is undefined.'],
])('%j reads "%s"', (detail, expected) => {
  expect(mcpStatusText(detail, undefined, { stdioLaunchHints: true })).toBe(expected);
});

test('refusals name the connector, and a sentence from the host is shown unchanged', () => {
  const refusal = (technicalDetail?: string) =>
    signInRefusalText('Tallybrook', { kind: 'no_auth_link', ...(technicalDetail && { technicalDetail }) });
  expect(refusal()).toBe('Tallybrook offered no page to sign in.');
  expect(refusal('HTTP 500')).toBe('Tallybrook offered no page to sign in: HTTP 500');
  expect(refusal('Another app uses the port.')).toBe('Another app uses the port.');
  const fields = ['Region', 'Key'].map((label) => ({ label, key: label.toLowerCase() }));
  expect(mcpConfigFailureText({ kind: 'missing_required_fields', pluginName: 'Tallybrook', fields })).toBe(
    'Tallybrook needs more values: Region, Key',
  );
});
