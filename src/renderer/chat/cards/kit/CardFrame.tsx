import type { ComponentPropsWithRef, ReactNode } from 'react';
import { KitSurface } from '../../../platform/app-kit/surface/KitSurface.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { composeStyle } from '../../../platform/ui-kit/styling/composeStyle.ts';
import './cardFrame.css';

export interface CardFrameProps extends ComponentPropsWithRef<'section'> {
  /** Names the card for assistive technology. */
  label: string;
}

/** The box of every card. Its children are its parts, with a hairline between them. */
export const CardFrame = ({ label, className, ...attributes }: CardFrameProps) => (
  <KitSurface
    {...attributes}
    {...composeStyle({ rootClass: 'tamb-card', className, style: attributes.style })}
    surface="elevated"
    aria-label={label}
    data-find-skip="card"
  />
);

export interface CardHeaderProps {
  /** A `KitTile`, or a logo of that size. */
  leading?: ReactNode;
  title: ReactNode;
  subtitle?: ReactNode;
  /** A few quiet words at the far end, such as the dates. */
  meta?: ReactNode;
  /** A badge or a title control. */
  trailing?: ReactNode;
}

export const CardHeader = ({ leading, title, subtitle, meta, trailing }: CardHeaderProps) => (
  <header className="tamb-card__header" data-subtitled={subtitle ? '' : undefined}>
    {leading}
    <div className="tamb-card__text">
      <KitText as="h3" level="heading3" truncate>
        <bdi>{title}</bdi>
      </KitText>
      {subtitle && <CardLine>{subtitle}</CardLine>}
    </div>
    {meta && (
      <KitText className="tamb-card__meta" level="label" color="tertiary" truncate>
        {meta}
      </KitText>
    )}
    {trailing}
  </header>
);

/** One quiet line, which never wraps. */
export const CardLine = ({ children }: { children: ReactNode }) => (
  <KitText className="tamb-card__line" level="label" color="tertiary" truncate>
    <bdi>{children}</bdi>
  </KitText>
);

/** Free content between the card's insets. */
export const CardSection = ({ className, style, ...attributes }: ComponentPropsWithRef<'div'>) => (
  <div {...attributes} {...composeStyle({ rootClass: 'tamb-card__section', className, style })} />
);

/** The card's buttons, the main one first. */
export const CardFooter = ({ children }: { children: ReactNode }) => (
  <footer className="tamb-card__footer">{children}</footer>
);
