import { type ComponentPropsWithRef, createElement, type ReactNode, useContext } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { KitText } from '../text/KitText.tsx';
import './card.css';
import './KitSurface.css';
import { SurfaceContext, type SurfaceKind } from './surfaceContext.ts';

interface SurfaceLook {
  surface?: SurfaceKind;
  inset?: 'standard' | 'compact';
  titlebar?: ReactNode;
}

export type KitSurfaceProps = SurfaceLook & ComponentPropsWithRef<'section'>;

/** A card in a message, or a panel. Its parts position themselves. */
export const KitSurface = (props: KitSurfaceProps) => surfaceElement('section', props);

/** The same, as a single form. */
export const KitFormSurface = (props: SurfaceLook & ComponentPropsWithRef<'form'>) =>
  surfaceElement('form', props);

function surfaceElement<Tag extends 'section' | 'form'>(
  tag: Tag,
  {
    surface = 'bubble',
    inset = 'standard',
    titlebar,
    className,
    style,
    children,
    ...attributes
  }: SurfaceLook & ComponentPropsWithRef<Tag>,
) {
  return createElement(
    tag,
    {
      ...attributes,
      ...composeStyle({
        rootClass: surface === 'elevated' ? 'tamb-kit-surface tamb-kit-card' : 'tamb-kit-surface',
        className,
        style,
      }),
      'data-surface': surface,
      'data-inset': inset,
    },
    <SurfaceContext value={surface}>
      {titlebar && <div className="tamb-kit-surface__titlebar">{titlebar}</div>}
      {children}
    </SurfaceContext>,
  );
}

export function KitSurfaceBody({ children }: { children: ReactNode }) {
  const isInCard = useContext(SurfaceContext) === 'elevated';
  return isInCard ? <div className="tamb-kit-surface__body">{children}</div> : children;
}

export interface KitSurfaceRowProps {
  leading?: ReactNode;
  children?: ReactNode;
  trailing?: ReactNode;
}

export function KitSurfaceRow({ leading, children, trailing }: KitSurfaceRowProps) {
  const isInCard = useContext(SurfaceContext) === 'elevated';
  return (
    <div className="tamb-kit-surface__row" data-in-card={isInCard || undefined}>
      {leading}
      {children}
      {trailing && <div className="tamb-kit-surface__trailing">{trailing}</div>}
    </div>
  );
}

export const KitSectionLabel = ({ leading, children }: Pick<KitSurfaceRowProps, 'leading' | 'children'>) => (
  <KitText as="p" level="label" color="tertiary" className="tamb-kit-section-label">
    {leading}
    {leading ? <span>{children}</span> : children}
  </KitText>
);

export interface OpenAction {
  label: string;
  isDisabled?: boolean;
  onOpen: () => void;
}
