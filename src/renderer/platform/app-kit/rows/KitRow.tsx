import type { ReactNode } from 'react';
import './KitRow.css';
import { RowFace, type RowFaceProps } from './RowFace.tsx';

export interface KitRowProps {
  icon?: ReactNode;
  title: ReactNode;
  titleId?: string;
  detail?: ReactNode;
  trailing?: ReactNode;
  /** The trailing part stays by the title where there is little room. Otherwise it goes below. */
  isTrailingPinned?: boolean;
  copyDir?: RowFaceProps['dir'];
}

/** The inside of a card that says what one thing is. */
export const KitRow = ({ icon, copyDir, isTrailingPinned = false, ...face }: KitRowProps) => (
  <div className="tamb-kit-row" data-pinned={isTrailingPinned || undefined}>
    <RowFace {...face} leading={icon} dir={copyDir} />
  </div>
);
