import { useEffect, useEffectEvent } from 'react';
import { NewChatLauncher } from '../../chat/new-chat/NewChatLauncher.tsx';
import { useLauncherState } from '../../client/launcher/useLauncher.ts';
import { useClient } from '../../client/useClient.tsx';

/** Writes what was typed ahead as if it were typed now. */
export function ReadyLauncher({ takeTyped }: { takeTyped(): string }) {
  const { launcher } = useClient();
  const { phase } = useLauncherState();
  const write = useEffectEvent(() => {
    const typed = takeTyped();
    if (typed !== '') document.execCommand('insertText', false, typed);
  });
  // The launcher's own effects have moved the focus by now. If they have begun to make a Bot, another field comes in a
  // moment.
  useEffect(() => {
    if (launcher.snapshots.get().phase === phase) write();
  }, [launcher, phase]);
  return <NewChatLauncher />;
}
