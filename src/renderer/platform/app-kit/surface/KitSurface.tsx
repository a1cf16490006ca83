import { type ComponentPropsWithRef, type ReactNode, useContext, useMemo } from 'react';
import { composeStyle } from '../../ui-kit/styling/composeStyle.ts';
import { KitText } from '../text/KitText.tsx';
import './card.css';
import './KitSurface.css';
import { SurfaceContext, type SurfaceState } from './surfaceContext.ts';

interface SurfaceLook extends Partial<Pick<SurfaceState, 'surface' | 'inset'>> {
  titlebar?: ReactNode;
}

export type KitSurfaceProps = SurfaceLook & ComponentPropsWithRef<'section'>;

/** A card in a message, or a panel. What lies in it finds its own place. */
export function KitSurface(props: KitSurfaceProps) {
  const { attributes, content } = useSurface(props);
  return <section {...attributes}>{content}</section>;
}

type Look = SurfaceLook & Pick<ComponentPropsWithRef<'div'>, 'className' | 'style' | 'children'>;

function useSurface<P extends Look>({
  surface = 'bubble',
  inset = 'standard',
  titlebar,
  className,
  style,
  children,
  ...attributes
}: P) {
  const hasTitlebar = titlebar != null && titlebar !== false;
  const rootClass = surface === 'elevated' ? 'tamb-kit-surface tamb-kit-card' : 'tamb-kit-surface';
  const state = useMemo(() => ({ surface, inset, hasTitlebar }), [surface, inset, hasTitlebar]);
  return {
    attributes: {
      ...attributes,
      ...composeStyle({ rootClass, className, style }),
      'data-surface': surface,
      'data-inset': inset,
    },
    content: (
      <SurfaceContext value={state}>
        {hasTitlebar && <div className="tamb-kit-surface__titlebar">{titlebar}</div>}
        {children}
      </SurfaceContext>
    ),
  };
}

export function KitSurfaceBody({ children }: { children: ReactNode }) {
  const { surface } = useContext(SurfaceContext);
  return surface === 'elevated' ? <div className="tamb-kit-surface__body">{children}</div> : children;
}

export interface KitSurfaceRowProps {
  leading?: ReactNode;
  children?: ReactNode;
  trailing?: ReactNode;
}

export function KitSurfaceRow({ leading, children, trailing }: KitSurfaceRowProps) {
  const isInCard = useContext(SurfaceContext).surface === 'elevated';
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
