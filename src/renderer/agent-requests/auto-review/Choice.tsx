import type { ReactNode } from 'react';
import { Checkbox, type CheckboxProps } from '../../platform/ui-kit/choices/Checkbox.tsx';

export const Choice = ({ children, ...checkbox }: CheckboxProps & { children: ReactNode }) => (
  <label className="tamb-approval__choice">
    <Checkbox {...checkbox} />
    <span>{children}</span>
  </label>
);
