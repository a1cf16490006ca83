import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';

/** The thread of one task. Tool calls name no task, so they go with the Bot's message that follows them. */
export function entriesForTask(entries: readonly TranscriptEntry[], taskId: string): TranscriptEntry[] {
  const sends = new Set(entries.filter((entry) => entry.taskId === taskId).map(sendOf));
  sends.delete(undefined);
  const thread: TranscriptEntry[] = [];
  let toolCalls: TranscriptEntry[] = [];
  for (const entry of entries) {
    if (entry.kind === 'tool-call' || entry.kind === 'mcp-app') toolCalls.push(entry);
    else if (entry.kind !== 'event') {
      if (entry.taskId === taskId || sends.has(sendOf(entry))) {
        if (entry.kind === 'send-message') for (const call of toolCalls) thread.push(call);
        thread.push(entry);
      }
      toolCalls = [];
    }
  }
  return thread;
}

/** A prompt and its attachments belong together, even where only one of them names the task. */
const sendOf = (entry: TranscriptEntry) => ('batchId' in entry && entry.batchId) || entry.clientNonce;
