import { backendHeaders, exposuresPath } from '../../../contracts/host/backendWire.ts';
import { getTambBackendClientHeaders } from '../../../foundation/model/addresses/clientEnvironment.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../../foundation/timing/deadline.ts';
import { mayReport } from '../../telemetry/reportConsent.ts';
import type { BackendAccess } from '../backend/backendAccess.ts';
import { encodeHeaderValues } from '../backend/requestHeaders.ts';
import type { SendExposures } from './exposureLog.ts';

/** Each exposure names its user, so it is sent without an account: another one may be signed in by now. */
export function createExposureSender(access: BackendAccess, clock: Clock): SendExposures {
  const { backend, fetch } = access;
  const deadline = createDeadlinePolicy({ name: 'experiment-exposures-send', timeoutMs: 10_000, clock });
  return (exposures) =>
    deadline.run(async (signal) => {
      if (!(await mayReport(access))) return;
      const response = await fetch(new URL(exposuresPath, backend.backendUrl), {
        method: 'POST',
        headers: encodeHeaderValues({
          'content-type': 'application/json',
          ...getTambBackendClientHeaders(backend),
          [backendHeaders.ghostMode]: 'true',
        }),
        body: JSON.stringify({ exposures }),
        redirect: 'error',
        signal,
      });
      await response.body?.cancel();
    });
}
