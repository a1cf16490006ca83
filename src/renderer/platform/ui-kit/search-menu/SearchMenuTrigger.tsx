import { Combobox as Primitive } from '@base-ui/react/combobox';
import type { ReactElement } from 'react';
import { useRequiredContext } from '../state/requiredContext.ts';
import { SearchMenuContext } from './searchMenuContext.ts';

/** Opens the menu. It stays a button, which is named by what it shows. */
export function SearchMenuTrigger({ children }: { children: ReactElement }) {
  const { triggerRef } = useRequiredContext(SearchMenuContext, 'SearchMenu.Trigger', 'SearchMenu.Root');
  return <Primitive.Trigger ref={triggerRef} render={children} role={undefined} />;
}
