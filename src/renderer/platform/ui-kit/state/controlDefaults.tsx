import { createContext, type ReactNode, useContext, useState } from 'react';
import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { ButtonFrame, ButtonSize, ButtonTone, ButtonVariant } from '../buttons/buttonAppearance.ts';
import type { RootStyle } from '../styling/composeStyle.ts';
import type { IconSize } from '../icon/iconLook.ts';

/** What a container asks of the controls inside it. A control's own props win over it. */
export interface ControlDefaultsRecord {
  iconSize?: IconSize;
  iconButtonSize?: ButtonSize;
  iconButtonFrame?: ButtonFrame;
  iconButtonVariant?: ButtonVariant;
  iconButtonTone?: ButtonTone;
  iconButtonRootStyle?: RootStyle;
  iconButtonIconStyle?: RootStyle;
  iconButtonIconSize?: IconSize;
  buttonSize?: ButtonSize;
  buttonFrame?: ButtonFrame;
  buttonRootStyle?: RootStyle;
  buttonVariant?: ButtonVariant;
  buttonTone?: ButtonTone;
  buttonPrimaryTone?: ButtonTone;
  buttonIconSize?: IconSize;
  buttonRounded?: boolean;
  buttonFullWidth?: boolean;
  /** Null takes away what an outer container set. */
  inputGroupRootStyle?: RootStyle | null;
  menuSize?: 'sm' | 'md' | 'lg';
  disabled?: boolean;
}

const Defaults = createContext<ControlDefaultsRecord | undefined>(undefined);

export const useControlDefaults = (): ControlDefaultsRecord | undefined => useContext(Defaults);

export function ControlDefaults({ children, ...own }: ControlDefaultsRecord & { children: ReactNode }) {
  const merged = { ...useControlDefaults(), ...withoutAbsent(own) };
  // Every control below reads this record, so it changes only when one of its fields does.
  const [kept, setKept] = useState(merged);
  const record = haveSameFields(kept, merged) ? kept : merged;
  if (record !== kept) setKept(record);
  return <Defaults value={record}>{children}</Defaults>;
}

function haveSameFields(a: ControlDefaultsRecord, b: ControlDefaultsRecord): boolean {
  const fields = new Set([...Object.keys(a), ...Object.keys(b)]) as Set<keyof ControlDefaultsRecord>;
  return [...fields].every((field) => Object.is(a[field], b[field]));
}
