import type { MouseEvent } from 'react';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import '../../../platform/app-kit/chips/pills.css';
import { KitHoverCard } from '../../../platform/app-kit/floating/KitHoverCard.tsx';
import { KitRow } from '../../../platform/app-kit/rows/KitRow.tsx';
import { KitTile } from '../../../platform/app-kit/rows/KitTile.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { ToolIcon } from '../../../platform/brand-icons/ToolIcon.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import '../../chips/inlineChips.css';
import type { DestinationPreview, PreviewIcon } from './destinationPreviews.ts';
import './linkDestination.css';
import { text } from './messages.ts';

function AppLinkIcon({ icon, size }: { icon: PreviewIcon; size: 'chip' | 'card' }) {
  if (icon.kind === 'agent') return <AgentAvatar agent={icon.agent} fillPx={size === 'chip' ? 16 : 32} />;
  if (icon.kind === 'plugin') {
    const { name, iconId, iconUrl } = icon;
    return <ToolIcon {...{ name, iconId, iconUrl }} size={size === 'chip' ? 16 : 32} />;
  }
  return size === 'chip' ? <Icon name={icon.name} size="prose" /> : <KitTile icon={icon.name} />;
}

/** A press on a chip doesn't count as one on the message beneath it. */
export const pressHandler = (activate: () => void) => (event: MouseEvent) => {
  event.stopPropagation();
  activate();
};

export interface LinkDestinationChipProps {
  preview: DestinationPreview;
  open: (() => void) | undefined;
}

export function LinkDestinationChip({ preview, open }: LinkDestinationChipProps) {
  const say = useTranslate();
  const { icon, title, byline, description, actionLabel, isLoading } = preview;
  const face = (
    <>
      <AppLinkIcon icon={icon} size="chip" />
      <span>{title}</span>
    </>
  );
  const card = (close: () => void) => (
    <div className="tamb-link-destination">
      <KitRow
        icon={<AppLinkIcon icon={icon} size="card" />}
        title={title}
        detail={byline}
        copyDir="auto"
        isTrailingPinned
      />
      {description && (
        <KitText as="p" level="label" dir="auto">
          {description}
        </KitText>
      )}
      {open && (
        <Button
          size="sm"
          variant="secondary"
          onClick={pressHandler(() => {
            close();
            open();
          })}
        >
          {actionLabel}
        </Button>
      )}
    </div>
  );
  return (
    <KitHoverCard aria-label={say(text.linkDestination)} width={280} content={card}>
      {open ? (
        <button type="button" className="tamb-pill tamb-pill--deep-link" onClick={pressHandler(open)}>
          {face}
        </button>
      ) : (
        <span className="tamb-pill tamb-pill--deep-link" aria-busy={isLoading}>
          {face}
        </span>
      )}
    </KitHoverCard>
  );
}
