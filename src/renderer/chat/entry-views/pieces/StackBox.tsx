import type { ReactNode } from 'react';
import { composeStyle } from '../../../platform/ui-kit/styling/composeStyle.ts';
import './pieces.css';

export const StackBox = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div {...composeStyle({ rootClass: 'tamb-stack-box', className })}>{children}</div>
);
