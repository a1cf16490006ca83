import type { McpResult } from '../../../proto/duzaziru/v1/mcp_calls_pb.js';
import type { McpToolCall } from './mcpTool.ts';
import { type FullImages, type PersistImage, persistToolResultImages } from './resultImages.ts';
import type { CallIdentity, McpToolHub } from './toolHub.ts';

export interface PluginToolExecutorOptions {
  hub: Pick<McpToolHub, 'executeToolGuarded'>;
  identity: CallIdentity;
  /** The servers of one Bot, in place of the account's. */
  mcpConfigJson?: string;
  /** Makes the result's images small enough for a Bot, and answers the full ones. */
  takeFullImages?(result: McpResult): { result: McpResult; fullImages: FullImages };
  /** Puts long texts into files that the result then names. */
  spillLargeTexts?(result: McpResult): Promise<McpResult>;
  persistImage?: PersistImage;
}

/** Runs tools under one identity, and stores what is too large to stay in the result. */
export class PluginToolExecutor {
  readonly #options: PluginToolExecutorOptions;

  constructor(options: PluginToolExecutorOptions) {
    this.#options = options;
  }

  async execute(call: McpToolCall): Promise<McpResult> {
    const { hub, identity, mcpConfigJson, takeFullImages, spillLargeTexts, persistImage } = this.#options;
    const answer = await hub.executeToolGuarded(call, identity, mcpConfigJson);
    const { result, fullImages } = takeFullImages?.(answer) ?? { result: answer, fullImages: undefined };
    const spilled = (await spillLargeTexts?.(result)) ?? result;
    return persistImage ? persistToolResultImages(spilled, persistImage, fullImages) : spilled;
  }
}
