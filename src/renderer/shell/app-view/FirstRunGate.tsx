import { type ReactNode, useState } from 'react';
import type { FirstRunPhase } from '../../client/account/first-run/firstRunStore.ts';
import { useClient } from '../../client/useClient.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { FullWindowCover } from '../layout/WindowChrome.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { RetrySurface } from './RetrySurface.tsx';
import { StartingPage } from './StartingPage.tsx';

/** Shows its children once it is known where the user lands. */
export function FirstRunGate({ phase, children }: { phase: FirstRunPhase; children: ReactNode }) {
  const isChecking = phase.kind === 'checking' || phase.kind === 'probing';
  // The failure stays on screen through its retry.
  const [hasFailed, setHasFailed] = useState(false);
  if (!isChecking && hasFailed !== (phase.kind === 'failed')) setHasFailed(!hasFailed);

  if (phase.kind === 'failed' || (isChecking && hasFailed))
    return <FirstRunFailure isRetrying={isChecking} />;
  return isChecking ? <StartingPage /> : children;
}

function FirstRunFailure({ isRetrying }: { isRetrying: boolean }) {
  const say = useTranslate();
  const { firstRun, auth } = useClient();
  return (
    <>
      <FullWindowCover />
      <RetrySurface
        title={say(text.firstRunFailed)}
        detail={say(text.firstRunFailedDetail)}
        isRetrying={isRetrying}
        onRetry={firstRun.connect}
      >
        <Button variant="ghost" onClick={() => reportOutcome('sign-out', auth.logout())}>
          {say(sharedText.signOut)}
        </Button>
      </RetrySurface>
    </>
  );
}
