import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import { voiceCallTelemetry } from '../../contracts/host/telemetry/reports/voiceCall.ts';
import { voiceMemoTelemetry } from '../../contracts/host/telemetry/reports/voiceMemo.ts';
import { TambError, tambErrorTags } from '../../foundation/errors/tambError.ts';
import { plainFieldsOf } from './plainFields.ts';
import { CLIENT_FAILURE_EVENTS } from './reportEvents.ts';
import { levelOfFailure } from './reportLevels.ts';
import type { Level, Telemetry } from './telemetry.ts';

export interface TelemetryRecord {
  event: Parameters<Telemetry['record']>[0];
  level: Level;
  metadata: ReturnType<typeof plainFieldsOf>;
}

/** What telemetry says of something that a page noticed. */
export const dispatchClientReport = (failure: ArgsOf<'reportClientFailure'>): TelemetryRecord => ({
  event: CLIENT_FAILURE_EVENTS[failure.kind],
  level: levelOfFailure(failure),
  metadata: fieldsOf(failure),
});

function fieldsOf(failure: ArgsOf<'reportClientFailure'>) {
  switch (failure.kind) {
    case 'voice_call':
      // What the speech service called a fault stays here, unless it is a name that we know.
      return plainFieldsOf(voiceCallTelemetry(failure.event) ?? {});
    case 'voice_memo':
      return plainFieldsOf(voiceMemoTelemetry(failure.event) ?? {});
    case 'client_restore': {
      const { kind: _kind, ...restore } = failure;
      const errorOf =
        restore.outcome === 'failed' ? TambError.clientRestoreFailed : TambError.clientRestoreStuck;
      return { ...plainFieldsOf(restore), ...tambErrorTags(errorOf({ stage: restore.stage })) };
    }
    case 'client_persistence': {
      const { kind: _kind, error, ...write } = failure;
      return { ...plainFieldsOf(write), ...(error && tambErrorTags(error)) };
    }
    case 'send_queued_flush': {
      const { kind: _kind, cause, ...flush } = failure;
      return { ...plainFieldsOf(flush), ...(cause && tambErrorTags({ code: cause })) };
    }
    case 'transcript_paint_rows_changed': {
      const { kind: _kind, removedKindCount, insertedKindCount, ...rows } = failure;
      return plainFieldsOf({ ...rows, removedKinds: removedKindCount, insertedKinds: insertedKindCount });
    }
    default: {
      const { kind: _kind, ...fields } = failure;
      return plainFieldsOf(fields);
    }
  }
}
