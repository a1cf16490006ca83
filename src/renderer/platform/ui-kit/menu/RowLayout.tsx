import type { ReactNode } from 'react';
import { ControlDefaults } from '../state/controlDefaults.tsx';
import type { IconComponent } from '../icon/createIcon.tsx';
import { Icon } from '../icon/Icon.tsx';
import { Kbd } from '../text/Kbd.tsx';
import './menuRow.css';

export interface RowContent {
  /** The label. */
  children?: ReactNode;
  /** An icon, or any picture. */
  leading?: IconComponent | ReactNode;
  /** A text is the row's keyboard shortcut. */
  trailing?: ReactNode;
  description?: ReactNode;
}

export interface RowLayoutProps extends RowContent {
  indicator?: ReactNode;
  trailingKind?: 'value' | 'switch' | undefined;
  labelId?: string | undefined;
  descriptionId?: string | undefined;
}

/** One arrangement for every kind of row, so that labels line up. */
export function RowLayout({
  children,
  indicator,
  leading,
  trailing,
  trailingKind,
  description,
  labelId,
  descriptionId,
}: RowLayoutProps) {
  return (
    <ControlDefaults iconSize="base">
      {isShown(indicator) && (
        <span className="ui-menu__indicator" data-component="menu-item-indicator">
          {indicator}
        </span>
      )}
      {isShown(leading) && (
        <span className="ui-menu__leading" data-component="menu-item-left">
          {typeof leading === 'function' ? <Icon name={leading} /> : leading}
        </span>
      )}
      <span className="ui-menu__content" data-component="menu-item-content" data-trailing-kind={trailingKind}>
        <span className="ui-menu__label" data-component="menu-item-label" id={labelId}>
          {children}
        </span>
        {isShown(description) && (
          <>
            {/* Or the two lines would read as one word. */}{' '}
            <span className="ui-menu__note" data-component="menu-item-description" id={descriptionId}>
              {description}
            </span>
          </>
        )}
      </span>
      {isShown(trailing) && (
        <span
          className="ui-menu__trailing"
          data-component="menu-item-right"
          data-trailing-kind={trailingKind}
          aria-hidden={typeof trailing === 'string' || undefined}
        >
          {typeof trailing === 'string' ? <Kbd shortcut={trailing} /> : trailing}
        </span>
      )}
    </ControlDefaults>
  );
}

export const isShown = (node: unknown): boolean => node != null && node !== false && node !== '';
