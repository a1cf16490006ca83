import { createContext } from 'react';

export interface SubmenuState {
  isOpen: boolean;
  isOpenedByHover: boolean;
  isFilterable: boolean;
  close(): void;
}

export const SubmenuContext = createContext<SubmenuState | null>(null);
