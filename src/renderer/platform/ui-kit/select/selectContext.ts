import type { Select as Primitive } from '@base-ui/react/select';
import type { CSSProperties, ReactElement, ReactNode, RefObject } from 'react';
import { createContext } from 'react';
import type { RootStyle } from '../styling/composeStyle.ts';
import type { Placement } from '../floating/placement.ts';
import type { placeAsOpened } from '../floating/placeAsOpened.ts';
import type { PopupProps } from '../floating/useOpenState.ts';
import type { SelectLook } from './SelectTriggerFace.tsx';

export interface SelectOption<Value = unknown> {
  value: Value;
  label: ReactNode;
  /** Shown after the label, less prominently. */
  labelMeta?: string;
  description?: ReactNode;
  leading?: ReactNode;
  trailing?: ReactNode;
  disabled?: boolean;
  /** Shows beside the option. */
  tooltip?: ReactNode;
  tooltipOpenDelay?: number;
  tooltipCloseDelay?: number;
}

export interface SelectSettings extends SelectLook {
  id?: string;
  /** Takes the focus away. While a choice is saved, the select is `readOnly` instead. */
  disabled?: boolean;
  ariaLabel?: string;
  ariaLabelledBy?: string;
  className?: string;
  /** Takes the place of the kit's trigger. */
  renderTrigger?: ReactElement;
  placement?: Placement;
  offset?: number;
  /** "none" keeps the popup on its side, also where there is little room. */
  collisionSide?: 'flip' | 'none';
  matchAnchorWidth?: boolean;
  contentWidth?: CSSProperties['width'];
  contentStyle?: RootStyle;
  menuSize?: 'sm' | 'md' | 'lg';
  /** For a choice that is sent later, with the rest of a form. One that counts at once takes a press or Enter. */
  choosesByTab?: boolean;
  /** What has the focus once the list has closed, in place of the trigger. */
  finalFocus?: Primitive.Popup.Props['finalFocus'];
}

export interface SelectState extends SelectSettings {
  hasValue: boolean;
  popupProps: PopupProps;
  anchor: ReturnType<typeof placeAsOpened>;
  trigger: RefObject<HTMLButtonElement | null>;
  /** How often the list has closed. */
  closings: number;
}

export const SelectContext = createContext<SelectState | null>(null);
