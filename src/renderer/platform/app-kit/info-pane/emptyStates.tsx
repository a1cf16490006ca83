import { createContext, type ReactNode, use } from 'react';
import { KitText, type KitTextLevel } from '../text/KitText.tsx';
import './infoPane.css';

// LATER(meetings): its panel provides this.
export const PanelPlacementContext = createContext<'anchored' | 'above-dock' | 'fill'>('fill');

/** For a whole view. */
export const InfoPaneEmptyView = ({ text }: { text: string }) => (
  <KitText as="p" level="label" color="tertiary" className="tamb-info-empty" data-fills>
    {text}
  </KitText>
);

/** For one card. */
export const InfoPaneEmptyCopy = ({ children }: { children: ReactNode }) => (
  <KitText as="p" level="label" color="tertiary" className="tamb-info-empty-copy">
    {children}
  </KitText>
);

/** For a tab or a list. */
export const InfoPaneTabEmptyCopy = (props: {
  children: ReactNode;
  action?: ReactNode;
  textStyle?: KitTextLevel;
}) => (
  <div className="tamb-info-empty">
    <KitText as="p" level={props.textStyle ?? 'body2'} color="tertiary">
      {props.children}
    </KitText>
    {props.action}
  </div>
);

export function InfoPaneEmptyMarker({ children }: { children: ReactNode }) {
  const placement = use(PanelPlacementContext);
  return (
    <div
      className="tamb-info-empty"
      data-panel-empty={placement === 'anchored' ? '' : undefined}
      data-fills={placement === 'fill' || undefined}
    >
      <InfoPaneTabEmptyCopy textStyle="body1">{children}</InfoPaneTabEmptyCopy>
    </div>
  );
}
