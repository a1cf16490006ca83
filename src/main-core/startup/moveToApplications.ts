import type { DesktopRuntime } from '../../desktop-runtime/contract/desktopRuntime.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { Texts } from '../../foundation/messages/texts.ts';
import { messages } from './messages.ts';
import type { StartupGateResult } from './startupGates.ts';

export interface MoveOptions {
  runtime: Pick<DesktopRuntime, 'facts' | 'life' | 'system'>;
  texts: Texts;
  isLabBuild: boolean;
  beforeExit(): Promise<void> | void;
}

/** Updates replace the app where it lies, which a disk image or the downloads folder doesn't allow. */
export async function offerMoveToApplications(options: MoveOptions): Promise<StartupGateResult> {
  const { runtime, texts, isLabBuild, beforeExit } = options;
  const { facts, life, system } = runtime;
  const folder = life.applicationsFolder;
  if (!folder || !facts.isPackaged || isLabBuild) return 'continue-bootstrap';
  const say = (id: keyof typeof messages) => texts.say(messages[id], { appName: facts.appName });
  try {
    if (folder.isInside()) return 'continue-bootstrap';
    const answer = await system.ask({
      title: say('moveTitle'),
      message: say('moveMessage'),
      detail: say('moveDetail'),
      buttons: [say('move'), say('notNow')],
      defaultButton: 0,
      cancelButton: 1,
    });
    if (answer !== 0 || !folder.moveIn()) return 'continue-bootstrap';
    await beforeExit();
    return 'stop-bootstrap';
  } catch (error) {
    reportDesktopEdgeFailure('startup', 'move-to-applications', error);
  }
  try {
    await system.ask({
      title: say('moveFailedTitle'),
      message: say('moveFailedMessage'),
      detail: say('moveFailedDetail'),
      buttons: [say('ok')],
      defaultButton: 0,
      cancelButton: 0,
    });
  } catch (error) {
    reportDesktopEdgeFailure('startup', 'move-report', error);
  }
  return 'continue-bootstrap';
}
