import { useAuthState } from '../../client/account/useAuth.ts';
import { useClient } from '../../client/useClient.tsx';
import { FirstRun } from '../../onboarding/FirstRun.tsx';
import { HomeSurface } from '../../platform/navigation/views/HomeSurface.tsx';
import { OverlaySurface } from '../../platform/navigation/views/OverlaySurface.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { Shell } from '../Shell.tsx';
import { decideAppView } from './appViewGate.ts';
import { StartingPage } from './StartingPage.tsx';
import { StorageFailure } from './StorageFailure.tsx';

export function AppRoot() {
  const boot = useStore(useClient().boot);
  switch (decideAppView(useAuthState(), boot)) {
    case 'starting':
      return <StartingPage />;
    case 'first-run':
      return <FirstRun />;
    case 'failed':
      return <StorageFailure />;
    case 'shell':
      return (
        <>
          <HomeSurface Home={Shell} />
          <OverlaySurface />
        </>
      );
  }
}
