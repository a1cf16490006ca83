import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

export type McpServerErrorClass =
  | 'exited'
  | 'stdout_noise'
  | 'spawn_enoent'
  | 'spawn_permissions'
  | 'spawn_other'
  | 'mcp_remote_upstream'
  | 'handshake_closed'
  | 'handshake_timeout'
  | 'other';

const spawnClasses = new Map<string, McpServerErrorClass>([
  ['ENOENT', 'spawn_enoent'],
  ['EACCES', 'spawn_permissions'],
  ['EPERM', 'spawn_permissions'],
]);

/** What went wrong with a server, by the words of its failure. */
export function classifyMcpServerError(failure: string): McpServerErrorClass {
  const said = failure.trim();
  if (said === 'MCP server exited' || said.startsWith('MCP server exited;')) return 'exited';
  if (said.includes('non-JSON-RPC output on stdout before initialize')) return 'stdout_noise';
  const spawnCode = /\bspawn\b.*?\b(E[A-Z\d]{3,})\b/s.exec(said)?.[1];
  if (spawnCode) return spawnClasses.get(spawnCode) ?? 'spawn_other';
  if (/\bmcp-remote\b/i.test(said)) return 'mcp_remote_upstream';
  if (/\bConnection closed\b/i.test(said)) return 'handshake_closed';
  if (/\btimed out\b/i.test(said)) return 'handshake_timeout';
  return 'other';
}

export interface LaunchHint {
  id: MessageId;
  technicalDetail: string;
}

/** Tells the user why a server's command didn't start. */
export function stdioLaunchHint(failure: string): LaunchHint | null {
  const found = classifyMcpServerError(failure);
  if (found === 'exited' || found === 'spawn_other' || found === 'other') return null;
  return { id: text[found], technicalDetail: failure };
}

const knownFailures: readonly [RegExp, MessageId][] = [
  [/\b(ENOTFOUND|EAI_AGAIN|getaddrinfo)\b/, text.addressNotFound],
  [/\bECONNREFUSED\b/, text.connectionRefused],
  [/\b(CERT_[A-Z_]+|DEPTH_ZERO_SELF_SIGNED_CERT|SELF_SIGNED_CERT_IN_CHAIN)\b/, text.certificateRefused],
];

export const knownFailureText = (failure: string): MessageId | undefined =>
  knownFailures.find(([pattern]) => pattern.test(failure))?.[1];
