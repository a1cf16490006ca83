import { TambError, tambErrorTags } from '../../../foundation/errors/tambError.ts';
import { brandLiteralEnum } from '../../../foundation/log/telemetryValues.ts';
import { DESKTOP_COORDINATOR_HANDOFF_EVENT } from '../../../contracts/host/telemetry/events/desktop.ts';
import type { Telemetry } from '../../telemetry/telemetry.ts';

/** Follows each port on its way to a page, and a coordinator that doesn't end. */
export interface CoordinatorHandoffTelemetry {
  requested(): void;
  adopted(leg: 'renderer_port'): void;
  invokeFailed(leg: 'renderer_port'): void;
  exitTimeout(timeoutMs: number): void;
}

export function coordinatorHandoffTelemetry({
  record,
}: Pick<Telemetry, 'record'>): CoordinatorHandoffTelemetry {
  const event = DESKTOP_COORDINATOR_HANDOFF_EVENT;
  return {
    requested: () => record(event, 'info', { phase: brandLiteralEnum('requested') }),
    adopted: (leg) =>
      record(event, 'info', { phase: brandLiteralEnum('adopted'), leg: brandLiteralEnum(leg) }),
    invokeFailed: (leg) =>
      record(event, 'warn', {
        phase: brandLiteralEnum('invoke_failed'),
        ...tambErrorTags(TambError.desktopCoordinatorHandoffFailed({ leg })),
      }),
    exitTimeout: (timeoutMs) =>
      record(event, 'warn', {
        phase: brandLiteralEnum('timeout'),
        ...tambErrorTags(TambError.desktopCoordinatorExitTimeout({ timeoutMs })),
      }),
  };
}
