import { TambDomainError } from '../errors/domainError.ts';

/** Its message is meant for the user. */
export class McpServerNameRefusal extends TambDomainError {
  override name = 'McpServerNameRefusal';
}

/** Keys that would change a record of servers instead of adding one. */
const RESERVED = new Set(['__proto__', 'constructor', 'prototype']);

/** The name as it is stored. */
export function validateMcpServerName(name: string): string {
  const trimmed = name.trim();
  if (trimmed === '') throw new McpServerNameRefusal('MCP server name is required.');
  if (RESERVED.has(trimmed)) throw new McpServerNameRefusal(`MCP server name "${trimmed}" is reserved.`);
  if (/[/\\\0]/.test(trimmed))
    throw new McpServerNameRefusal('MCP server names cannot include slashes or null bytes.');
  if (trimmed.includes('--')) throw new McpServerNameRefusal('MCP server names cannot include "--".');
  return trimmed;
}
