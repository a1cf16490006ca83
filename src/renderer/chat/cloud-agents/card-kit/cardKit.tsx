import type { ReactNode } from 'react';
import { KitShimmerText } from '../../../platform/app-kit/status/activity.tsx';
import { KitSurface } from '../../../platform/app-kit/surface/KitSurface.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { IconButton } from '../../../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { StatusBadge } from '../../../platform/ui-kit/status/StatusBadge.tsx';
import { text } from '../messages.ts';
import type { Badge, PullRequestLane, RunDisplay } from '../runDisplay.ts';
import './cardKit.css';

interface WithRows {
  children: ReactNode;
}

/** One card for several runs that were started in a row. */
export const CloudAgentListCard = ({ title, children }: WithRows & { title: string }) => (
  <KitSurface
    surface="elevated"
    className="tamb-agent-card"
    aria-label={useTranslate()(text.cloudAgents)}
    titlebar={<h3>{title}</h3>}
  >
    {children}
  </KitSurface>
);

export const CloudAgentLoneCard = ({ children }: WithRows) => (
  <KitSurface surface="elevated" className="tamb-agent-card" aria-label={useTranslate()(text.cloudAgents)}>
    {children}
  </KitSurface>
);

/** A run at work: four dots around a fifth. */
const CloudAgentAccentMark = ({ label }: { label: string }) => (
  <svg className="tamb-agent-mark" viewBox="0 0 14 14" role="img" aria-label={label}>
    <circle cx="7" cy="7" r="1.6" />
    <circle cx="7" cy="2" r="1.2" />
    <circle cx="12" cy="7" r="1.2" />
    <circle cx="7" cy="12" r="1.2" />
    <circle cx="2" cy="7" r="1.2" />
  </svg>
);

export const toneColor = (tone: string) => ({ color: `var(--mivren-icon-${tone}-primary)` });
const glyphColor = (tone: string) =>
  tone === 'secondary' ? { color: 'var(--mivren-icon-secondary)' } : toneColor(tone);

export function CloudAgentStatusMark({ display }: { display: RunDisplay }) {
  const label = useTranslate()(display.label);
  if (display.tone === 'accent') return <CloudAgentAccentMark label={label} />;
  return (
    <span className="tamb-agent-glyph" role="img" aria-label={label} style={glyphColor(display.tone)}>
      <Icon name={display.icon} aria-hidden />
    </span>
  );
}

export function CloudAgentStatusBadge({ badge, state }: { badge: Badge; state: RunDisplay['state'] }) {
  const label = useTranslate()(badge.label);
  return (
    <StatusBadge
      role="status"
      aria-label={label}
      data-state={state}
      {...(badge.tone && { tone: badge.tone })}
    >
      {state === 'creating' ? <KitShimmerText>{label}</KitShimmerText> : label}
    </StatusBadge>
  );
}

export function CloudAgentPrLane({ lane, onOpenPr }: { lane: PullRequestLane; onOpenPr(url: string): void }) {
  const say = useTranslate();
  const { icon, tone, url } = lane;
  const label = say(lane.label);
  if (!url)
    return (
      <span className="tamb-agent-lane" role="img" aria-label={label} title={label} style={glyphColor(tone)}>
        <Icon name={icon} aria-hidden />
      </span>
    );
  return (
    <IconButton
      icon={icon}
      variant="ghost"
      size="sm"
      iconStyle={glyphColor(tone)}
      aria-label={say(text.openPullRequest)}
      title={label}
      data-pr-link=""
      onClick={() => onOpenPr(url)}
    />
  );
}

export const CloudAgentLoadingRow = ({ title }: { title: string }) => (
  <div className="tamb-agent-run" aria-busy role="group" aria-label={title}>
    <i className="tamb-agent-run__blank" data-shape="mark" />
    <span className="tamb-agent-run__blanks">
      <i className="tamb-agent-run__blank" data-shape="title" />
      <i className="tamb-agent-run__blank" data-shape="line" />
    </span>
  </div>
);

export interface Changes {
  linesAdded: number;
  linesRemoved: number;
  filesChanged: number;
}

export const CloudAgentChangesLine = ({ linesAdded, linesRemoved, filesChanged }: Changes) => (
  <span className="tamb-agent-changes">
    {linesAdded > 0 && <ins>+{linesAdded}</ins>}
    {linesRemoved > 0 && <del>-{linesRemoved}</del>}
    <span>· {useTranslate()(text.fileCount, { count: filesChanged })}</span>
  </span>
);
