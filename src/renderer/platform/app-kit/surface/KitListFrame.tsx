import type { ReactNode } from 'react';
import { Icon } from '../../ui-kit/icon/Icon.tsx';
import { composeStyle, type RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import { KitText } from '../text/KitText.tsx';
import './card.css';
import './KitListFrame.css';

export interface KitListFrameProps {
  /** List items. */
  children: ReactNode;
  footer?: ReactNode;
  style?: RootStyle;
}

export const KitListFrame = ({ children, footer, style }: KitListFrameProps) => (
  <div {...composeStyle({ rootClass: 'tamb-kit-list-frame tamb-kit-card', styles: style })}>
    <ul>{children}</ul>
    {footer}
  </div>
);

/** The way to the rest of a list. */
export const KitListOpenRow = ({ label, onOpen }: { label: string; onOpen: () => void }) => (
  <button type="button" className="tamb-kit-list-open-row" onClick={onOpen}>
    <KitText weight="medium" truncate>
      {label}
    </KitText>
    <Icon name="chevron-right" color="quaternary" size="lg" />
  </button>
);
