import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import type { HostCore } from '../../../main-core/hostCore.ts';
import { windowShortcutOf } from './keyChords.ts';

/** For a small window over other applications, which may be the only one in sight. */
export function attachQuitKey(
  { page }: AppWindow,
  { runtime, quitCauses }: Pick<HostCore, 'runtime' | 'quitCauses'>,
): void {
  page.judgeKey((key) => {
    const isQuit = windowShortcutOf(key, runtime.facts.platform) === 'quit';
    if (isQuit) quitCauses.quitFor('quit_command');
    return isQuit;
  });
}
