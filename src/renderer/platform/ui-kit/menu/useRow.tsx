import type { HTMLAttributes, MouseEventHandler, ReactElement, ReactNode, Ref } from 'react';
import { useRequiredContext } from '../state/requiredContext.ts';
import { MenuContext } from './menuContext.ts';
import { isShown, type RowContent } from './RowLayout.tsx';
import { type PreviewSurface, RowPreview } from './rowPreview.tsx';
import type { PrimitiveClick } from './selection.ts';

/** `onSelect` and `onChange` tell of a press once it is known to mean the row. */
type Attributes = Omit<
  HTMLAttributes<HTMLElement>,
  'children' | 'onClick' | 'onSelect' | 'onChange' | 'className' | 'style'
>;

/** What every kind of row takes. */
export interface RowProps extends RowContent, Attributes {
  ref?: Ref<HTMLElement>;
  priority?: 'primary' | 'tertiary';
  tone?: 'danger';
  /** What typing in the menu looks for, when it isn't the text of the row. */
  label?: string;
  disabled?: boolean;
  closeOnSelect?: boolean;
  /** Shows beside the row. */
  tooltip?: ReactNode;
  tooltipDisabled?: boolean;
  tooltipOpenDelay?: number;
  tooltipSurface?: PreviewSurface;
}

/** The element, the content and the tooltip of a row. Actions close the menu unless told otherwise. */
export function useRow(part: string, kind: 'action' | 'choice', props: RowProps) {
  const menu = useRequiredContext(MenuContext, part, 'Menu');
  const {
    children,
    leading,
    trailing,
    description,
    priority,
    tone,
    closeOnSelect,
    tooltip,
    tooltipDisabled,
    tooltipOpenDelay,
    tooltipSurface,
    onMouseDown,
    onAuxClick,
    onAuxClickCapture,
    ...attributes
  } = props;

  const closesByDefault = kind === 'action' && (menu.closeOnSelect ?? true);
  const gate = (handler: MouseEventHandler<HTMLElement> | undefined) => (press: PrimitiveClick) => {
    if (menu.allowActivation()) return handler?.(press);
    press.preventDefault();
    press.stopPropagation();
    press.preventBaseUIHandler();
  };
  return {
    menu,
    element: {
      ...attributes,
      closeOnClick: closeOnSelect ?? closesByDefault,
      className: 'ui-menu__row',
      'data-component': 'menu-row',
      'data-has-description': isShown(description) ? '' : undefined,
      'data-priority': priority === 'tertiary' ? priority : undefined,
      'data-tone': tone,
      onMouseDown: gate(onMouseDown),
      onAuxClick: gate(onAuxClick),
      onAuxClickCapture: gate(onAuxClickCapture),
    },
    content: { children, leading, trailing, description },
    withTooltip: (row: ReactElement<object>) =>
      isShown(tooltip) ? (
        <RowPreview
          content={tooltip}
          disabled={tooltipDisabled}
          openDelay={tooltipOpenDelay}
          surface={tooltipSurface}
        >
          {row}
        </RowPreview>
      ) : (
        row
      ),
  };
}
