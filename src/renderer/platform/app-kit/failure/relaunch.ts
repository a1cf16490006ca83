import { useState } from 'react';
import { captureError } from '../../errorReports.ts';

let relaunchApp: (() => Promise<unknown>) | null = null;

/** When a whole page fails, its error view has no client around it, so the way out is installed for all. */
export const installRelaunch = (relaunch: (() => Promise<unknown>) | null): void => {
  relaunchApp = relaunch;
};

/** Null where the app can't be started anew from this page. */
export function useRelaunch(): { relaunch: () => void; isPending: boolean } | null {
  const [isPending, setPending] = useState(false);
  const run = relaunchApp;
  if (!run) return null;
  return {
    isPending,
    relaunch() {
      setPending(true);
      run().catch((error: unknown) => {
        captureError(error, { area: 'relaunch' });
        setPending(false);
      });
    },
  };
}
