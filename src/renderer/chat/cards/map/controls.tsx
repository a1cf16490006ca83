import type { MouseEvent } from 'react';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { stageMarkers } from '../../stage/markers.ts';
import type { AreaSearchState } from '../areaSearch.ts';
import { text } from './messages.ts';

export const FullScreenToggle = ({
  isFullScreen,
  onToggle,
}: {
  isFullScreen: boolean;
  onToggle(button: HTMLElement): void;
}) => (
  <KitRoundIconButton
    icon={isFullScreen ? 'arrows-contract-simple' : 'arrows-expand-simple'}
    aria-label={useTranslate()(isFullScreen ? text.exitFullScreen : text.openFullScreen)}
    onClick={({ currentTarget }) => onToggle(currentTarget)}
    {...{ [stageMarkers.rider]: '' }}
  />
);

export function ZoomControls({ onZoom, onFit }: { onZoom(steps: number): void; onFit(): void }) {
  const say = useTranslate();
  return (
    <>
      <KitRoundIconButton data-step icon="plus" aria-label={say(text.zoomIn)} onClick={() => onZoom(1)} />
      <KitRoundIconButton data-step icon="minus" aria-label={say(text.zoomOut)} onClick={() => onZoom(-1)} />
      <KitRoundIconButton icon="target" aria-label={say(text.fit)} onClick={onFit} />
    </>
  );
}

const NOTES = {
  searching: text.searchingArea,
  empty: text.searchEmpty,
  retry: text.searchFailed,
  failed: text.searchFailed,
};

export function AreaSearchControl({ state, onSearch }: { state: AreaSearchState; onSearch(): void }) {
  const say = useTranslate();
  const search = ({ currentTarget }: MouseEvent) => {
    // The button is about to go away.
    currentTarget.closest('.tamb-map')?.querySelector<HTMLElement>('.tamb-map__ground')?.focus();
    onSearch();
  };
  const hasNote = state !== 'none' && state !== 'offer';
  return (
    <div className="tamb-map__search" data-state={state}>
      <KitText level="label" weight="medium" role="status" truncate>
        {hasNote && say(NOTES[state])}
      </KitText>
      {(state === 'offer' || state === 'retry') && (
        <Button variant="ghost" rounded leadingIcon="refresh" onClick={search}>
          {say(state === 'offer' ? text.searchArea : text.tryAgain)}
        </Button>
      )}
    </div>
  );
}
