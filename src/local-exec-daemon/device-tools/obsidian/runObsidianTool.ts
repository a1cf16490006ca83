import { realpath } from 'node:fs/promises';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { parseJsonOrUndefined } from '../../../foundation/validate/json.ts';
import { isUnknownRecord } from '../../../foundation/validate/records.ts';
import { log } from '../../exec/log.ts';
import type { LocalToolCall } from '../../executor/executorRequest.ts';
import type { LocalToolOutcome } from '../../executor/executorResponse.ts';
import { succeededWith, failedWith } from '../../executor/toolSet.ts';
import { ToolError } from '../toolError.ts';
import { TOOL } from '../toolIds.ts';
import { checkedInput } from '../toolInput.ts';
import { readInput, readOrSearchNotes } from './readNotes.ts';
import { VaultError } from './vaultPaths.ts';
import { createOrAppendNote, writeInput } from './writeNotes.ts';

export async function runObsidianTool(
  vault: string,
  { toolId, inputJson }: LocalToolCall,
  signal: AbortSignal,
): Promise<LocalToolOutcome> {
  const input = parseJsonOrUndefined(inputJson);
  if (!isUnknownRecord(input)) return failedWith(`${toolId}: the input is not a JSON object`);
  try {
    const realRoot = await realpath(vault);
    return succeededWith(
      await (toolId === TOOL.readObsidian
        ? readOrSearchNotes(realRoot, checkedInput(toolId, readInput, input), signal)
        : createOrAppendNote(realRoot, checkedInput(toolId, writeInput, input))),
    );
  } catch (error) {
    if (error instanceof VaultError || error instanceof ToolError) return failedWith(error.message);
    log.warn(`obsidian tool failed: ${errorLogTag(error)}`);
    return failedWith("The vault couldn't be used.");
  }
}
