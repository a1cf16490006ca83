import { attemptSync } from '../../../foundation/attemptSync.ts';
import { payloadParsed } from '../../../foundation/validate/payload.ts';
import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import { keepAllowlisted } from './keepAllowlisted.ts';
import type { ReportShape } from './reportShape.ts';

/** Checks the argument of a report method, whose handler gets the allowlisted fields and no other. */
export const telemetryReportArgs = <T extends object>(shape: ReportShape<T>): RpcValidator<T> =>
  payloadParsed<T>('telemetry report', (value) => {
    const kept = attemptSync(() => keepAllowlisted(shape, value));
    return kept.ok && kept.value ? { success: true, data: kept.value } : { success: false };
  });
