import type { CSSProperties, ReactNode, Ref } from 'react';
import { Button } from '../../ui-kit/buttons/Button.tsx';
import { IconButton } from '../../ui-kit/buttons/IconButton.tsx';
import { directionOf } from '../../input/readingDirection.ts';
import { KitText } from '../text/KitText.tsx';
import './infoPane.css';

export const InfoPaneViewBody = ({ children }: { children: ReactNode }) => (
  <div className="tamb-info-pane__body">{children}</div>
);

export interface InfoPaneSectionProps {
  heading: ReactNode;
  headingId: string;
  headingTrailing?: ReactNode;
  /** A mark by which the pane finds the section. */
  className?: string;
  /** With a ref, the section can take the focus of a row that disappears. */
  ref?: Ref<HTMLElement>;
  children: ReactNode;
}

export function InfoPaneSection(props: InfoPaneSectionProps) {
  const { heading, headingId, headingTrailing, className = '', ref, children } = props;
  return (
    <section
      ref={ref}
      tabIndex={ref ? -1 : undefined}
      className={`tamb-info-section ${className}`}
      aria-labelledby={headingId}
    >
      <div className="tamb-info-section__heading">
        <KitText as="h3" id={headingId} level="label" color="tertiary">
          {heading}
        </KitText>
        {headingTrailing}
      </div>
      {children}
    </section>
  );
}

export interface InfoPaneCardListProps {
  id?: string;
  labelledBy?: string;
  ref?: Ref<HTMLUListElement>;
  style?: CSSProperties;
  children: ReactNode;
}

export const InfoPaneCardList = ({ labelledBy, ...list }: InfoPaneCardListProps) => (
  <ul {...list} className="tamb-info-card" aria-labelledby={labelledBy} />
);

export interface MenuAnchor {
  x: number;
  y: number;
  placement: 'bottom-end';
}

export interface InfoPaneMenuButtonProps {
  id?: string;
  label: string;
  labelledBy?: string;
  isExpanded: boolean;
  onOpen(anchor: MenuAnchor): void;
}

export const InfoPaneMenuButton = ({
  id,
  label,
  labelledBy,
  isExpanded,
  onOpen,
}: InfoPaneMenuButtonProps) => (
  <IconButton
    id={id}
    icon="dots-3-horizontal"
    variant="ghost"
    rounded
    size="sm"
    aria-label={label}
    aria-labelledby={labelledBy}
    aria-haspopup="menu"
    aria-expanded={isExpanded}
    onClick={({ currentTarget }) => {
      const { left, right, bottom } = currentTarget.getBoundingClientRect();
      onOpen({ x: directionOf(currentTarget) === 'rtl' ? left : right, y: bottom, placement: 'bottom-end' });
    }}
  />
);

export const InfoPaneShowMoreButton = ({
  isExpanded,
  ...button
}: {
  isExpanded?: boolean;
  onClick(): void;
  children: ReactNode;
}) => <Button {...button} variant="ghost" size="sm" aria-expanded={isExpanded} />;
