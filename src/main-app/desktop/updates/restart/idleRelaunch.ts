export interface IdleSignals {
  /** Whether the app itself has nothing under way. */
  probeHostIdle(): Promise<boolean>;
  getScreensaverActive(): Promise<boolean>;
  getScreenLocked(): boolean;
  getSystemIdleSeconds(): number;
}

/** Somebody who reads or watches a film touches nothing for long, and would find our window on top. */
const IDLE_AFTER_S = 30 * 60;

/** Whether nobody would notice a restart. */
export async function isLeftAlone(signals: IdleSignals): Promise<boolean> {
  const isHostIdle = await signals.probeHostIdle();
  const isScreensaverOn = await signals.getScreensaverActive();
  const isAway =
    signals.getScreenLocked() || isScreensaverOn || signals.getSystemIdleSeconds() >= IDLE_AFTER_S;
  return isHostIdle && isAway;
}
