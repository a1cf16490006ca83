import type { Clock } from '../../foundation/clock.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import type { HostCore } from '../../main-core/hostCore.ts';
import type { ReliabilityReports } from '../../main-core/reliability/reliabilityReports.ts';

const ASK_EVERY_MS = 30_000;
/** By then, the user has long noticed. */
const HUNG_AFTER_MS = 10_000;

/**
 * Asks the page that the user works in whether it still answers. A hang is reported once, and again when it is over.
 */
export function watchForHangs(
  {
    mainWindows,
    clock,
    report,
  }: Pick<HostCore, 'mainWindows'> & Pick<ReliabilityReports, 'report'> & { clock: Clock },
  signal: AbortSignal,
): void {
  const patience = createDelayPolicy({ name: 'tamb-window-hang', delayMs: HUNG_AFTER_MS, clock });
  let isAsking = false;
  const ask = async () => {
    const window = mainWindows.current();
    if (isAsking || !window?.state.isFocused || window.page.hasCrashed) return;
    isAsking = true;
    let isHung = false;
    const timer = patience.arm(() => {
      isHung = true;
      report({ kind: 'window_hang', state: 'hung' });
    });
    window.page
      .run('0', 'bridge')
      .then(
        () => isHung && report({ kind: 'window_hang', state: 'recovered' }),
        // The page has gone, which others report.
        () => {},
      )
      .finally(() => {
        timer.dispose();
        isAsking = false;
      });
  };
  createPollingPolicy({ name: 'tamb-window-answers', intervalMs: ASK_EVERY_MS, leading: false, clock }).start(
    ask,
    signal,
  );
}
