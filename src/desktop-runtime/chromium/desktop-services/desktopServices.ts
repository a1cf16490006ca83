import type { System } from '../../contract/system.ts';
import { createAssistiveTech } from './assistiveTech.ts';
import { openBus } from './bus.ts';
import { createFileChooser, type FileChooser } from './fileChooser.ts';
import { createNotices } from './notices.ts';
import { createPower, type FollowedPower } from './power.ts';

/** What the desktop offers over its message buses. */
export interface DesktopServices extends Pick<System, 'notice'> {
  power: FollowedPower;
  fileChooser: FileChooser;
  usesAssistiveTech(): boolean;
  /** Until then, and where a service is missing, nobody is away and notices aren't supported. */
  follow(): Promise<void>;
}

export interface DesktopServicesParts {
  appName: string;
  /** The name of the installed app's icon. */
  icon: string;
  env: NodeJS.ProcessEnv;
  idleMsOfScreen(): number | null;
}

export function createDesktopServices({
  appName,
  icon,
  env,
  idleMsOfScreen,
}: DesktopServicesParts): DesktopServices {
  const power = createPower(idleMsOfScreen);
  const notices = createNotices({ appName, icon });
  const assistiveTech = createAssistiveTech();
  return {
    power,
    notice: notices.notice,
    fileChooser: createFileChooser(env),
    usesAssistiveTech: assistiveTech.isUsed,
    async follow() {
      const [system, session] = await Promise.all([openBus('system', env), openBus('session', env)]);
      await Promise.allSettled([
        power.follow({ system, session }),
        notices.follow(session),
        assistiveTech.follow(session),
      ]);
    },
  };
}
