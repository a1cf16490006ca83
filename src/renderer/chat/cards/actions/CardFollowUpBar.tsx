import type { ReactNode } from 'react';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import './followUpBar.css';

export interface CardFollowUps {
  showsMore: boolean;
  showsRefresh: boolean;
}

export interface CardFollowUpBarProps {
  followUps: CardFollowUps;
  viewToggle?: ReactNode;
  moreLabel: string;
  refreshLabel: string;
  onShowMore(): void;
  onRefresh?: (() => void) | null;
}

export function CardFollowUpBar({
  followUps,
  viewToggle,
  moreLabel,
  refreshLabel,
  onShowMore,
  onRefresh,
}: CardFollowUpBarProps) {
  const refresh = followUps.showsRefresh && onRefresh;
  if (!viewToggle && !followUps.showsMore && !refresh) return null;
  return (
    <CardFollowUpRow>
      {viewToggle}
      {followUps.showsMore && <Button onClick={() => onShowMore()}>{moreLabel}</Button>}
      {refresh && (
        <Button leadingIcon="refresh" onClick={() => refresh()}>
          {refreshLabel}
        </Button>
      )}
    </CardFollowUpRow>
  );
}

/** Buttons under a card, outside its frame. */
export const CardFollowUpRow = ({ children }: { children: ReactNode }) => (
  <div className="tamb-card-follow-ups">{children}</div>
);
