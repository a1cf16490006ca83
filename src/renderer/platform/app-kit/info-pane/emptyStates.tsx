import { createContext, type ReactNode, use } from 'react';
import { KitText, type KitTextLevel } from '../text/KitText.tsx';
import './infoPane.css';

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

/** Where the panel stands: at an edge over the chat, or above the dock. Null: in the window's own columns. */
export const PanelPlacementContext = createContext<'anchored' | 'above-dock' | null>(null);

/** For a whole panel. It fills the panel's height, unless that follows the content, as above the dock. */
export function InfoPaneEmptyMarker({ children }: { children: ReactNode }) {
  const placement = use(PanelPlacementContext);
  return (
    <div
      className="tamb-info-empty"
      data-panel-empty={placement === 'anchored' ? '' : undefined}
      data-fills={placement === null ? '' : undefined}
    >
      <InfoPaneTabEmptyCopy textStyle="body1">{children}</InfoPaneTabEmptyCopy>
    </div>
  );
}
