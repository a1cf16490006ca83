import { useEffect, useLayoutEffect, useState } from 'react';
import type { AuthState } from '../../client/account/auth.ts';
import { useClient } from '../../client/useClient.tsx';
import { FirstRun } from '../../onboarding/FirstRun.tsx';
import { BotHandOffFlight } from '../../onboarding/hand-off/BotHandOffFlight.tsx';
import { lazyComponent } from '../../platform/lazyModule.tsx';
import { hasLanguageSettled } from '../../platform/messages/activeCatalog.ts';
import { HomeSurface } from '../../platform/navigation/views/HomeSurface.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { isUpdateRequired } from '../../updates/lateFacts.ts';
import { UpdateNotices } from '../../updates/lateViews.tsx';
import { ShellChrome } from '../layout/ShellChrome.tsx';
import { FullWindowCover } from '../layout/WindowChrome.tsx';
import { FirstRunGate } from './FirstRunGate.tsx';
import { OfflineBanner } from './OfflineBanner.tsx';
import { palette } from '../palette/paletteState.ts';
import { SidebarTierProvider } from './SidebarTierProvider.tsx';
import { StartingPage } from './StartingPage.tsx';
import { StorageFailure } from './StorageFailure.tsx';
import { useAppView } from './useAppView.ts';

/** Sidebar and chat are most of the page's code, and the sign-in needs none of it. */
const shellCode = lazyComponent(() => import('../Shell.tsx'), 'shell');
const Shell = shellCode.component((module) => module.Shell, ShellChrome);

const willNeedShell = ({ status, flight }: AuthState) => status.kind === 'logged-in' || flight !== null;

interface AppRootProps {
  isSidebarShown: boolean;
  /** From then on, the window's content handles keys itself. */
  onShown(): void;
}

export function AppRoot({ isSidebarShown, onShown }: AppRootProps) {
  const client = useClient();
  useLayoutEffect(onShown, [onShown]);
  const needsShell = useStoreSelector(client.auth.snapshots, willNeedShell);
  useEffect(() => {
    if (needsShell) void shellCode.preload();
  }, [needsShell]);
  const accountSlot = useStore(client.accountSlot);
  // What one account was searching for isn't shown to the next.
  useEffect(() => (accountSlot === null ? undefined : palette.close), [accountSlot]);
  // The palette may have been opened in the frame that shows until it is known that the user is new.
  const isFirstRun = useStoreSelector(client.firstRun.snapshots, ({ kind }) => kind === 'onboarding');
  useLayoutEffect(() => (isFirstRun ? palette.close : undefined), [isFirstRun]);
  // Behind the cover, neither a shortcut nor a link may open anything.
  const isCovered = useStore(isUpdateRequired);
  return (
    <SidebarTierProvider isSidebarShown={isSidebarShown}>
      {!isCovered && <GatedView />}
      <BotHandOffFlight />
      <OfflineBanner />
      <UpdateNotices />
    </SidebarTierProvider>
  );
}

function GatedView() {
  const client = useClient();
  const boot = useStore(client.boot);
  const phase = useStore(client.firstRun.snapshots);
  const isLocaleSettled = useStore(hasLanguageSettled);
  const view = useAppView(phase);

  // The sign-in reads nothing that is stored, so it doesn't wait for the boot. A newcomer stays there until the next
  // step can be shown, and sees no frame of a shell in between.
  const [wasSigningIn, setWasSigningIn] = useState(false);
  const isSigningIn =
    phase.kind === 'onboarding' &&
    isLocaleSettled &&
    (!phase.isSignedIn || (wasSigningIn && boot.status !== 'failed' && view.kind !== 'children'));
  if (isSigningIn !== wasSigningIn) setWasSigningIn(isSigningIn);
  if (!isSigningIn) {
    if (boot.status === 'failed') return <StorageFailure />;
    if (view.kind === 'held') return <StartingPage />;
    if (view.kind === 'chrome') return <ShellChrome />;
  }
  return (
    <FirstRunGate phase={phase}>
      {phase.kind === 'onboarding' ? (
        <>
          <FullWindowCover />
          <FirstRun isSignedIn={!isSigningIn} />
        </>
      ) : (
        <HomeSurface key={boot.generation} Home={Shell} />
      )}
    </FirstRunGate>
  );
}
