import type { ReactNode } from 'react';
import { useIsRebuildLocked } from '../client/box/rebuild/useComputerRebuild.ts';
import { useClient } from '../client/useClient.tsx';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import { ProgressRingGlyph } from '../platform/ui-kit/status/ProgressRing.tsx';
import { text } from './messages.ts';
import { appUpdateProgressOf, type PillMode } from './pillMode.ts';
import { progressText, updateStatusLine } from './statusTexts.ts';
import './updatePill.css';
import { useUpdateRestart } from './useUpdateRestart.ts';
import { useUpdateStatus } from './useUpdateStatus.ts';

/** Stands in the sidebar's foot while an update is on its way or waits for the restart. */
export function UpdatePill({ isRail }: { isRail: boolean }) {
  const texts = useTexts();
  const { desktopWindow } = useClient();
  const status = useUpdateStatus();
  const isRebuilding = useIsRebuildLocked();
  const { restart, isPending } = useUpdateRestart('footer_pill');
  const mode = appUpdateProgressOf(status?.state, { isRebuilding });
  if (!status || mode.type === 'hidden') return null;
  const { mark, label, look } = faceOf(mode, texts);
  const press = () => {
    if (mode.type === 'ready') restart({ kind: 'ready', targetVersion: mode.version });
    else if (mode.type === 'move-required' && mode.canMove)
      restart({ kind: 'error', targetVersion: mode.version });
    else desktopWindow.ingestOpenSettings({ pane: 'updates', anchor: null });
  };
  return (
    <button
      type="button"
      className="tamb-update-pill"
      data-state={look}
      data-rail={isRail || undefined}
      aria-label={isRail ? label : undefined}
      title={updateStatusLine(texts, status).text}
      aria-busy={isPending || undefined}
      // Disabled, it would lose the focus.
      aria-disabled={isPending || undefined}
      onClick={isPending ? undefined : press}
    >
      {isPending ? <ProgressRingGlyph indeterminate /> : mark}
      {!isRail && label}
    </button>
  );
}

interface PillFace {
  look: 'progress' | 'ready' | 'attention';
  label: string;
  /** On a rail it stands alone. */
  mark: ReactNode;
}

function faceOf(
  mode: Exclude<PillMode, { type: 'hidden' }>,
  { say, locale }: ReturnType<typeof useTexts>,
): PillFace {
  if (mode.type === 'ready')
    return { look: 'ready', label: say(text.update), mark: <Icon name="refresh" size="sm" /> };
  if (mode.type === 'move-required')
    return { look: 'attention', label: say(text.pillMove), mark: <Icon name="refresh" size="sm" /> };
  const progress = mode.state.type === 'downloading' ? mode.state.progress : null;
  return {
    look: 'progress',
    label: progress === null ? say(text.pillPreparing) : progressText(progress, locale),
    mark: <ProgressRingGlyph value={progress ?? 0} indeterminate={progress === null} />,
  };
}
