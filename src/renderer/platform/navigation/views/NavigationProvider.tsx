import { createContext, type ReactNode, useContext, useMemo } from 'react';
import type { NavigationActions, NavigationRuntime } from '../createNavigationRuntime.ts';
import type { NavigationView } from '../state/publishedView.ts';
import { useNavigationSnapshot } from '../state/useNavigationSnapshot.ts';
import { createViewBinding } from '../state/viewBinding.ts';

const RuntimeContext = createContext<NavigationRuntime | null>(null);
const ViewContext = createContext<NavigationView | null>(null);

export function NavigationProvider({
  runtime,
  children,
}: {
  runtime: NavigationRuntime;
  children: ReactNode;
}) {
  const binding = useMemo(() => createViewBinding(runtime.store), [runtime]);
  const { view } = useNavigationSnapshot(binding.subscribe, binding.getSnapshot, binding.reduce);
  return (
    <RuntimeContext value={runtime}>
      <ViewContext value={view}>{children}</ViewContext>
    </RuntimeContext>
  );
}

function required<Value>(value: Value | null): Value {
  if (value === null) throw new TypeError('navigation hooks must be used within a NavigationProvider');
  return value;
}

export const useNavigationRuntime = (): NavigationRuntime => required(useContext(RuntimeContext));

/** Where the user is, and where they can go. */
export const useNavigationView = (): NavigationView => required(useContext(ViewContext));

/** Opens and closes views. */
export const useNavigation = (): NavigationActions => useNavigationRuntime().actions;
