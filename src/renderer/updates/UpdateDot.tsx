import { useIsRebuildLocked } from '../client/box/rebuild/useComputerRebuild.ts';
import { KitStatusDot } from '../platform/app-kit/status/status.tsx';
import { appUpdateProgressOf } from './pillMode.ts';
import './updatePill.css';
import { useUpdateStatus } from './useUpdateStatus.ts';

/** Stands beside the pane's name in the settings, which hide the pill, while an update waits for the user. */
export function UpdateDot() {
  const isRebuilding = useIsRebuildLocked();
  const { type } = appUpdateProgressOf(useUpdateStatus()?.state, { isRebuilding });
  if (type !== 'ready' && type !== 'move-required') return null;
  return <KitStatusDot className="tamb-update-dot" status={type === 'ready' ? 'info' : 'needs-attention'} />;
}
