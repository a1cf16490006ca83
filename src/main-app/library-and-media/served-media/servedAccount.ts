import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import { notFound } from './byteRanges.ts';

/** Rises each time the signed-in account departs. */
export interface AccountMediaGate {
  readonly departures: number;
}

/** Serves media to the account that they are for, and never across a change of it. */
export async function serveForAdmittedAccount(
  gate: AccountMediaGate | null,
  admit: () => Promise<'served' | 'refused'>,
  serve: () => Promise<Response>,
): Promise<Response> {
  if (!gate) return serve();
  // The account may come back, so one departure is worth another try.
  for (let tries = 0; tries < 2; tries++) {
    if ((await admit()) === 'refused') return notFound();
    const { departures } = gate;
    const response = await serve();
    if (gate.departures === departures) return response;
    response.body?.cancel().catch((error: unknown) => reportDesktopEdgeFailure('media', 'read', error));
  }
  return notFound();
}
