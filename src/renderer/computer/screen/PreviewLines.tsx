import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitShimmerText } from '../../platform/app-kit/status/activity.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { ComputerProgressBar } from '../rebuild-progress/ComputerProgressBar.tsx';
import type { PreviewText } from './previewState.ts';

export function PreviewLines(props: { lines: PreviewText; isShown: boolean; onAction(): void }) {
  const { lines, isShown, onAction } = props;
  const title = useTranslate()(lines.title);
  return (
    <div className="tamb-screen-preview__lines">
      <p data-shimmer={lines.isTitleShimmer || undefined}>
        {lines.isTitleShimmer ? <KitShimmerText isPaused={!isShown}>{title}</KitShimmerText> : title}
      </p>
      {lines.second && <PreviewSecondLine second={lines.second} onAction={onAction} />}
    </div>
  );
}

function PreviewSecondLine(props: { second: NonNullable<PreviewText['second']>; onAction(): void }) {
  const { second, onAction } = props;
  const say = useTranslate();
  if (second.kind === 'progress') return <ComputerProgressBar value={second.percent / 100} />;
  return (
    <Button variant="secondary" size="sm" onClick={onAction}>
      {say(second.label)}
    </Button>
  );
}
