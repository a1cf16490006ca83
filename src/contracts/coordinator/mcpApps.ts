import type { McpAppResourceMeta } from '../../foundation/model/connectors/mcpApps.ts';
import { flag, text } from '../../foundation/validate/namedValidators.ts';
import { entry, sessionId } from './entryArgs.ts';
import type { ReplySchema } from './replySchema.ts';

/** The entry of a transcript that shows an app of a connector. */
export const mcpAppCard = { ...entry, sessionId };
export const mcpAppToolCall = { ...mcpAppCard, toolName: text, argumentsJson: text, userActivated: flag };

/** The page as it was when the tool was called, or why there is none. */
export type McpAppPageReply =
  { document: { resourceUri: string; html: string; meta?: McpAppResourceMeta } } | { error: string };

/** `usedActivation` says that the tool did something for which the user has to have touched the app. */
export type McpAppToolReply =
  | { resultJson: string; usedActivation: boolean }
  | { error: string; code?: string; usedActivation?: boolean };

const words: ReplySchema = { type: 'string' };
const refusal: ReplySchema = {
  type: 'object',
  required: ['error'],
  properties: { error: words, code: words, usedActivation: { type: 'boolean' } },
};

export const mcpAppPageReply: ReplySchema = {
  anyOf: [
    {
      type: 'object',
      required: ['document'],
      properties: {
        document: {
          type: 'object',
          required: ['resourceUri', 'html'],
          properties: { resourceUri: words, html: words, meta: { type: 'object' } },
        },
      },
    },
    refusal,
  ],
};

export const mcpAppToolReply: ReplySchema = {
  anyOf: [
    {
      type: 'object',
      required: ['resultJson', 'usedActivation'],
      properties: { resultJson: words, usedActivation: { type: 'boolean' } },
    },
    refusal,
  ],
};

/** The tool runs on somebody else's server. */
export const MCP_APP_TOOL_TIMEOUT_MS = 120_000;
