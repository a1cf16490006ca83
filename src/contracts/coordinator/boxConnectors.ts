import type { McpListingStatus } from '../../foundation/mcp/serverStatus.ts';
import type { ReplySchema } from './replySchema.ts';

export interface BoxMcpTool {
  name: string;
  description?: string;
  /** A JSON schema. */
  inputSchema?: Record<string, unknown>;
  annotations?: Record<string, unknown>;
}

/** What the box found when it asked one of its servers. */
export interface BoxMcpServer extends McpListingStatus {
  serverIdentifier: string;
  toolCount: number;
  tools: BoxMcpTool[];
}

const text: ReplySchema = { type: 'string' };

export const boxMcpServers: ReplySchema = {
  type: 'object',
  required: ['servers'],
  properties: {
    servers: {
      type: 'array',
      items: {
        type: 'object',
        required: ['serverIdentifier', 'status', 'toolCount', 'tools'],
        properties: {
          serverIdentifier: text,
          status: {
            anyOf: [{ const: 'connected' }, { const: 'needsAuth' }, { const: 'loading' }, { const: 'error' }],
          },
          statusDetail: text,
          toolCount: { type: 'number' },
          tools: { type: 'array', items: { type: 'object', required: ['name'], properties: { name: text } } },
        },
      },
    },
  },
};

/** `missingPluginFiles` names servers whose plugins are installed, but haven't arrived in the box. */
export const loadedMcpServers: ReplySchema = {
  type: 'object',
  required: ['missingPluginFiles'],
  properties: { missingPluginFiles: { type: 'array', items: text } },
};

/** Asking a server, or running its tool, takes as long as that server needs. */
export const BOX_MCP_TIMEOUT_MS = 120_000;
