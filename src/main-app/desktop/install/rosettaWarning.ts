import type { Facts } from '../../../desktop-runtime/contract/facts.ts';
import type { System } from '../../../desktop-runtime/contract/system.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { messages } from '../../../main-core/startup/messages.ts';

export interface RosettaWarningOptions {
  facts: Pick<Facts, 'isArmTranslated' | 'appName'>;
  /** Null while there is no build for this kind of Mac. */
  nativeBuildUrl: string | null;
  window: AppWindow | null;
  ask: System['ask'];
  openOutside(url: string): Promise<void>;
  texts: Texts;
}

/** The wrong build runs on newer Macs too, only slowly, so nobody would notice by themselves. */
export async function showRosettaWarning(options: RosettaWarningOptions): Promise<void> {
  const { facts, nativeBuildUrl, window, ask, openOutside, texts } = options;
  if (!facts.isArmTranslated || !nativeBuildUrl || !window || window.isGone || !window.state.isShown) return;
  const say = (id: keyof typeof messages) => texts.say(messages[id], { appName: facts.appName });
  try {
    const answer = await ask({
      over: window,
      title: facts.appName,
      message: say('rosettaMessage'),
      detail: say('rosettaDetail'),
      buttons: [say('download'), say('notNow')],
      defaultButton: 0,
      cancelButton: 1,
    });
    if (answer === 0) await openOutside(nativeBuildUrl);
  } catch (error) {
    reportDesktopEdgeFailure('startup', 'rosetta-warning', error);
  }
}
