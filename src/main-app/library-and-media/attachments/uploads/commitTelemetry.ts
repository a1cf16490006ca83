import { boundedTelemetryToken, brandedId } from '../../../../foundation/log/telemetryValues.ts';
import { sizeBucketOf } from '../sizeBucket.ts';
import type { UploadOutcome } from './storeUploader.ts';

export interface CommitEvent {
  agentId: string;
  route: 'reused' | 'preupload' | 'direct';
  outcome: UploadOutcome;
  sizeBytes: number;
  sendWaitMs: number;
}

export function commitTelemetryOf(event: CommitEvent) {
  const { outcome, sizeBytes } = event;
  const { transfer } = outcome;
  const fields = {
    route: boundedTelemetryToken(event.route),
    outcome: boundedTelemetryToken(outcome.kind),
    size_bytes: sizeBytes,
    size_bucket: sizeBucketOf(sizeBytes),
    send_wait_ms: Math.round(event.sendWaitMs),
    conversation_id: brandedId(event.agentId),
    ...(transfer && {
      upload_path: boundedTelemetryToken(transfer.path),
      part_count: transfer.partCount,
      read_ms: Math.round(transfer.readMs),
      begin_ms: Math.round(transfer.beginMs),
      put_ms: Math.round(transfer.putMs),
      complete_ms: transfer.completeMs === undefined ? undefined : Math.round(transfer.completeMs),
      put_bytes_per_sec: Math.round((sizeBytes * 1000) / Math.max(1, transfer.putMs)),
    }),
  };
  return { level: outcome.kind === 'failed' ? 'warn' : 'info', fields } as const;
}
