import type { ReactNode } from 'react';
import { KitButton } from '../../../platform/app-kit/buttons/buttons.tsx';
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
      {followUps.showsMore && <KitButton onClick={() => onShowMore()}>{moreLabel}</KitButton>}
      {refresh && (
        <KitButton leadingIcon="refresh" onClick={() => refresh()}>
          {refreshLabel}
        </KitButton>
      )}
    </CardFollowUpRow>
  );
}

/** Buttons under a card, outside its frame. */
export const CardFollowUpRow = ({ children }: { children: ReactNode }) => (
  <div className="tamb-card-follow-ups">{children}</div>
);
