import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';

const PasskeyEnrollmentDialog = lazyModule(() => import('./PasskeyEnrollmentDialog.tsx')).component(
  (module) => module.PasskeyEnrollmentDialog,
);

/** Shows the way to a passkey while the user is on it. One in each window. */
export function PasskeyEnrollmentHost() {
  const session = useStore(useClient().passkey.enrollment);
  return session && <PasskeyEnrollmentDialog step={session.step} />;
}
