import type { ReactNode } from 'react';
import { KitText } from '../text/KitText.tsx';
import '../surface/card.css';
import './KitMediaCard.css';
import { OpenArea } from './openArea.tsx';

export interface KitMediaCardProps {
  media: ReactNode;
  title: ReactNode;
  /** Where it comes from, such as a shop. */
  source?: ReactNode;
  sourceIcon?: ReactNode;
  description?: ReactNode;
  actions?: ReactNode;
  onOpen?: (button: HTMLElement) => void;
  /** "lg" has the picture above the text, "sm" beside it. */
  size?: 'sm' | 'lg';
}

/** Something that is best shown by its picture. */
export const KitMediaCard = ({
  media,
  title,
  source,
  sourceIcon,
  description,
  actions,
  onOpen,
  size = 'lg',
}: KitMediaCardProps) => (
  <article className="tamb-kit-media-card tamb-kit-card" data-open-area="" data-size={size}>
    <div className="tamb-kit-media-card__media">{media}</div>
    <div className="tamb-kit-media-card__text">
      {source && (
        <KitText level="label" color="tertiary" className="tamb-kit-media-card__source">
          {sourceIcon}
          {source}
        </KitText>
      )}
      <OpenArea onOpen={onOpen}>
        <KitText as="h3" level={size === 'lg' ? 'heading3' : 'body1'} weight="semibold">
          {title}
        </KitText>
      </OpenArea>
      {description && <KitText color="secondary">{description}</KitText>}
      {actions && <div className="tamb-kit-media-card__actions">{actions}</div>}
    </div>
  </article>
);
