import type { Element } from 'hast';
import type { ReactNode } from 'react';

/** What every component gets with its element. */
export interface NodeProps {
  node?: Element | undefined;
  children?: ReactNode;
}
