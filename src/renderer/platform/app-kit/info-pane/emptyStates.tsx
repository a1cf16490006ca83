import type { ReactNode } from 'react';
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

export const InfoPaneEmptyMarker = ({ children }: { children: ReactNode }) => (
  <div className="tamb-info-empty" data-fills>
    <InfoPaneTabEmptyCopy textStyle="body1">{children}</InfoPaneTabEmptyCopy>
  </div>
);
