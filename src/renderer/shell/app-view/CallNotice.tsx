import { useClient } from '../../client/useClient.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStore, useStoreSelector } from '../../platform/stores/useStoreSelector.ts';

const AwayCallChip = lazyModule(() => import('../../voice/call/AwayCallChip.tsx')).component(
  (module) => module.AwayCallChip,
);
const BrokenCallToast = lazyModule(() => import('../../voice/call/BrokenCallToast.tsx')).component(
  (module) => module.BrokenCallToast,
);
const CallStarter = lazyModule(() => import('../../voice/call/CallStarter.tsx')).component(
  (module) => module.CallStarter,
);

export function CallNotice() {
  const { snapshots, feedback } = useClient().voiceCalls;
  const hasCall = useStoreSelector(snapshots, (call) => call !== null);
  const ended = useStore(feedback.ended);
  return (
    <>
      <CallStarter />
      {hasCall && <AwayCallChip />}
      {ended?.hasBrokenOff && <BrokenCallToast key={ended.callId} agentName={ended.agentName} />}
    </>
  );
}
