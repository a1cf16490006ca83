import type { Authorization } from '../../foundation/local-tools/decideUse.ts';

export const AI_TOOL_SOURCES = ['claude_code', 'codex'] as const;
export type AiToolSource = (typeof AI_TOOL_SOURCES)[number];

interface Consented {
  requestId: string;
  approvalId?: string | undefined;
  authorization: Authorization;
}

/** What the transports know of a Messages op: a JSON object with a kind. */
export type MessagesOpRecord = { kind: string } & Record<string, unknown>;

export interface LocalToolCall {
  toolId: string;
  inputJson: string;
  conversationId: string;
  approvalId?: string | undefined;
}

/** Content that waits on disk. A piece is good only until the next one is asked for. */
export interface SpooledBytes extends AsyncIterable<Uint8Array> {
  length: number;
  release(): void;
}

/** A request for this computer, whichever transport brought it. */
export type ExecutorRequest =
  | ({ kind: 'exec'; serverMessageJson: string } & Consented)
  | ({ kind: 'upload'; path: string; bytes: Uint8Array | SpooledBytes } & Consented)
  | ({ kind: 'download'; path: string } & Consented)
  | ({ kind: 'discover-ai-tool'; source: AiToolSource } & Consented)
  | ({
      kind: 'messages-op';
      op: MessagesOpRecord;
      sendKey?: string | undefined;
      draftCard?: true;
    } & Consented)
  | { kind: 'local-tool'; requestId: string; call: LocalToolCall }
  | { kind: 'cancel'; requestId: string }
  | { kind: 'retire-approval'; approvalId: string };
