import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { brandedFailureCode } from '../../../foundation/log/telemetryValues.ts';
import type { ClientFailure } from '../../../foundation/resources/clientFailure.ts';
import { isOneOf } from '../../../foundation/validate/records.ts';
import { boxAccessOf } from '../box/boxAccess.ts';

type Report = ArgsOf<'reportAccessBlocked'>;

const CAUSES: readonly Report['cause'][] = ['access_denied', 'no_storage', 'box_blocked'];

/** Reports when the user loses access to their box, and when they have it back. */
export function createBoxAccessReports({ report, clock }: { report(edge: Report): void; clock: Clock }) {
  let blocked: (Pick<Report, 'cause' | 'accessReason'> & { sinceMs: number }) | null = null;
  return {
    /** `hasAnswered`: the box has listed its Bots, and nothing has failed since. */
    look({ failure, hasAnswered }: { failure: ClientFailure | null; hasAnswered: boolean }) {
      const cause = failure?.transportKind;
      // A sleeping box is no refusal, although its gateway puts it that way.
      if (isOneOf(CAUSES, cause) && boxAccessOf(failure).kind !== 'asleep') {
        if (blocked) return;
        const accessReason = brandedFailureCode(failure?.tambBoxBlockReason);
        blocked = { cause, ...(accessReason && { accessReason }), sinceMs: clock.monotonicNow() };
        const { sinceMs: _, ...about } = blocked;
        report({ edge: 'blocked', ...about });
      } else if (blocked && hasAnswered) {
        const { sinceMs, ...about } = blocked;
        blocked = null;
        report({ edge: 'unblocked', ...about, msBlocked: Math.round(clock.monotonicNow() - sinceMs) });
      }
    },
    /** Another account has a box of its own. */
    reset() {
      blocked = null;
    },
  };
}
