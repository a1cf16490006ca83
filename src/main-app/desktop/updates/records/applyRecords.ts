import { tambErrorWireCode, TambError } from '../../../../foundation/errors/tambError.ts';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { UpdateMechanism } from './applyMarker.ts';
import { decideUpdateApplySettlement } from './applySettlement.ts';
import type { ShipItFacts } from '../installers/mac/macApplyDiagnostics.ts';
import type { ApplyRecords, UpdateOptions } from '../updateContext.ts';

export interface ApplyHistory extends ApplyRecords {
  /** Tells what became of the update that an earlier run has tried. */
  settle(): void;
  forget(): void;
}

export function createApplyRecords(
  options: Pick<UpdateOptions, 'marker' | 'reports' | 'clock' | 'currentVersion' | 'log'>,
  mechanismOf: () => UpdateMechanism,
  reportShipItDiagnostics: ((facts: ShipItFacts) => void) | undefined,
): ApplyHistory {
  const { marker, reports, clock, currentVersion: fromVersion, log } = options;
  const nextAttempts = new Map<string, number>();
  const attemptOf = (version: string) => nextAttempts.get(version) ?? 1;

  return {
    settle() {
      const record = marker.peek();
      if (!record) return;
      for (const outcome of decideUpdateApplySettlement(record, fromVersion, clock.now())) {
        const { mechanism, targetVersion, error, attempt = 1 } = outcome;
        log(`The update from ${record.fromVersion} to ${targetVersion}: ${outcome.outcome}`);
        if (outcome.outcome === 'stale_version') {
          nextAttempts.set(targetVersion, attempt + 1);
          if (mechanism === 'squirrel')
            reportShipItDiagnostics?.({
              ...record,
              logStartOffset: record.shipitLogStartOffset,
              errorCode: error && tambErrorWireCode(error),
            });
        }
        reports.reportApply(outcome);
      }
      marker.clear();
    },
    forget: marker.clear,
    noteStaged(targetVersion) {
      const before = marker.peek();
      if (before && before.phase !== 'staged') {
        const { mechanism, phase, trigger } = before;
        reports.reportApply({
          outcome: 'superseded_during_confirm',
          mechanism,
          targetVersion: before.targetVersion,
          fromVersion: before.fromVersion,
          phase,
          ...withoutAbsent({ trigger }),
          supersedingVersion: targetVersion,
        });
      }
      marker.clear();
      marker.recordStaged({
        mechanism: mechanismOf(),
        targetVersion,
        fromVersion,
        attempt: nextAttempts.get(targetVersion),
      });
      reports.reportOutcome({ outcome: 'staged', phase: 'staging', targetVersion });
    },
    noteRequested(targetVersion, trigger, { jobPresent, logStartOffset } = {}) {
      const request = {
        mechanism: mechanismOf(),
        targetVersion,
        fromVersion,
        trigger,
        attempt: attemptOf(targetVersion),
        ...withoutAbsent({ shipitJobPresent: jobPresent }),
      };
      marker.recordRequested({ ...request, shipitLogStartOffset: logStartOffset });
      reports.reportApply({ outcome: 'requested', ...request });
    },
    noteRejected(targetVersion, trigger) {
      const attempt = attemptOf(targetVersion);
      nextAttempts.set(targetVersion, attempt + 1);
      reports.reportApply({
        outcome: 'rejected',
        mechanism: mechanismOf(),
        targetVersion,
        fromVersion,
        trigger,
        attempt,
        error: TambError.updateApplyRejected(),
      });
      marker.clear();
    },
  };
}
