import type { ReactNode } from 'react';
import { KitText } from '../text/KitText.tsx';
import type { OpenAction } from '../surface/KitSurface.tsx';
import './KitCardHeader.css';
import { OpenArea } from './openArea.tsx';

export interface KitCardHeaderProps {
  media?: ReactNode;
  title: ReactNode;
  titleId?: string;
  badge?: ReactNode;
  subtitle?: ReactNode;
  isSubtitleDanger?: boolean;
  trailing?: ReactNode;
  open?: OpenAction;
}

/** The head of a card: what it is about. */
export const KitCardHeader = ({
  media,
  title,
  titleId,
  badge,
  subtitle,
  isSubtitleDanger = false,
  trailing,
  open,
}: KitCardHeaderProps) => (
  <div className="tamb-kit-card-header" data-open-area="">
    {media}
    <div className="tamb-kit-card-header__text">
      <div className="tamb-kit-card-header__title">
        <OpenArea onOpen={open?.onOpen} label={open?.label} isDisabled={open?.isDisabled}>
          <KitText as="h3" id={titleId} level="heading3" truncate>
            {title}
          </KitText>
        </OpenArea>
        {badge}
      </div>
      {subtitle && (
        <KitText as="p" level="label" color={isSubtitleDanger ? 'red' : 'tertiary'} truncate>
          {subtitle}
        </KitText>
      )}
    </div>
    {trailing && <div className="tamb-kit-card-header__trailing">{trailing}</div>}
  </div>
);
