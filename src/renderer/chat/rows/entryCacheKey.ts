import type { SendMessageEntry, TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { hashText } from '../../../foundation/hashText.ts';

/** The entry's signature: it changes when what the entry shows does. */
export const rowCacheKey = (entry: TranscriptEntry): string => [entry.id, ...partsOf(entry)].join(':');

function partsOf(entry: TranscriptEntry): unknown[] {
  switch (entry.kind) {
    case 'message': {
      const { content, isStreaming, timestampMs = 0, replyTo, batchId, channel } = entry;
      // With the length alone, an edit that keeps it would keep the old row.
      return [
        content.length,
        isStreaming ? 1 : 0,
        timestampMs,
        replyTo,
        batchId,
        channel,
        hashOf([content, entry.richText]),
      ];
    }
    case 'send-message':
      return sentPartsOf(entry);
    case 'user-attachment':
      return [entry.kind, entry.file_path, entry.replyTo];
    case 'tool-call':
      return [entry.status, entry.summary?.length ?? 0];
    case 'notice':
      return [entry.text.length, hashText(entry.text)];
    case 'mcp-app':
      return [entry.resourceUri];
    case 'event':
      return [entry.event.type, hashOf(entry.event)];
    case 'feedback':
      return [entry.kind, entry.state, entry.sentiment];
    case 'labeler-question':
      return [entry.kind, entry.state, entry.answer, entry.stopAsking ? 'stop' : ''];
    case 'voice-call':
      return [entry.kind, entry.call.durationMs, entry.call.ending];
    default:
      return ['unknown-kind'];
  }
}

const hashOf = (value: unknown) => hashText(JSON.stringify(value));

function sentPartsOf(entry: SendMessageEntry): unknown[] {
  const outcomes = Array.isArray(entry.formFieldOutcomes) ? entry.formFieldOutcomes : [];
  return [
    hashOf(entry.message),
    entry.respondedValue,
    entry.widgetDismissed ? 'widget-dismissed' : '',
    entry.secretProvided ? 'secret-provided' : '',
    entry.formResolution,
    entry.credentialResolution,
    outcomes.map((field) => `${field?.id}=${field?.filled ? 1 : 0}${field?.fillFailed ? '!' : ''}`).join(','),
    entry.draftSendState,
    entry.draftSaveState,
    entry.draftSendRefused,
    entry.timestampMs ?? 0,
    entry.replyTo,
    [entry.streaming, entry.respondedValueEchoed, entry.widgetSkipped].map((flag) => (flag ? 1 : 0)).join(''),
  ];
}
