import {
  createContext,
  type ReactNode,
  type RefObject,
  use,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';
import { createCell } from '../../../../foundation/resources/cell.ts';
import { AppHotkeysStore, type HotkeyBinding, type HotkeyBindings } from './appHotkeys.ts';
import type { HotkeyOptions } from './registration.ts';
import { HotkeyRegistry, type ScopeOptions } from './registry.ts';

interface DefaultOptions {
  /** For each shortcut that is registered inside. */
  hotkey?: HotkeyOptions;
}

interface HotkeyContextValue {
  appHotkeysStore: AppHotkeysStore | null;
  defaultOptions: DefaultOptions;
  enabled: boolean;
}

const HotkeyContext = createContext<HotkeyContextValue>({
  appHotkeysStore: null,
  defaultOptions: {},
  enabled: true,
});

/** One for the page: keys are pressed once, whoever wants them. */
const hotkeyRegistry = new HotkeyRegistry();

export interface HotkeyBoundaryProps {
  children: ReactNode;
  appHotkeys?: HotkeyBindings;
  /** Read once. */
  customHotkeys?: unknown;
  onCustomHotkeysChange?(customHotkeys: HotkeyBindings): void;
  defaultOptions?: DefaultOptions;
  scope?: string;
  exclusive?: ScopeOptions['exclusive'];
  enabled?: boolean;
}

/** Gives the shortcuts inside it a scope of their own. */
export function HotkeyBoundary({
  children,
  appHotkeys,
  customHotkeys,
  onCustomHotkeysChange,
  defaultOptions,
  scope,
  exclusive = false,
  enabled = true,
}: HotkeyBoundaryProps) {
  const parent = use(HotkeyContext);
  const [ownStore] = useState(() =>
    appHotkeys ? new AppHotkeysStore(appHotkeys, { customHotkeys, onCustomHotkeysChange }) : null,
  );
  useEffect(() => ownStore?.setOptions({ onCustomHotkeysChange }), [ownStore, onCustomHotkeysChange]);
  useEffect(() => {
    if (appHotkeys) ownStore?.setAppHotkeys(appHotkeys);
  }, [ownStore, appHotkeys]);
  useEffect(() => (ownStore ? hotkeyRegistry.joinAppHotkeys(ownStore) : undefined), [ownStore]);

  const isEnabled = parent.enabled && enabled;
  const parentScope = parent.defaultOptions.hotkey?.scope;
  const allowed = typeof exclusive === 'object' ? exclusive.allow.join(' ') : exclusive;
  const activate = useEffectEvent((name: string) =>
    hotkeyRegistry.activateScope(name, { ...(parentScope && { parent: parentScope }), exclusive }),
  );
  useLayoutEffect(
    () => (isEnabled && scope ? activate(scope) : undefined),
    [isEnabled, scope, parentScope, allowed],
  );

  const context = useMemo(
    () => ({
      appHotkeysStore: ownStore ?? parent.appHotkeysStore,
      defaultOptions: {
        ...parent.defaultOptions,
        ...defaultOptions,
        hotkey: { ...parent.defaultOptions.hotkey, ...defaultOptions?.hotkey, ...(scope && { scope }) },
      },
      enabled: isEnabled,
    }),
    [ownStore, parent, defaultOptions, scope, isEnabled],
  );
  return <HotkeyContext value={context}>{children}</HotkeyContext>;
}

const noBindings = createCell<HotkeyBindings>({});

/** The shortcuts of the app around it, by their ids, with the keys that hold now. */
export function useAppHotkeys(): { store: AppHotkeysStore | null; bindings: HotkeyBindings } {
  const { appHotkeysStore: store } = use(HotkeyContext);
  const cell = store?.bindings ?? noBindings;
  return { store, bindings: useSyncExternalStore(cell.subscribe, cell.get) };
}

interface UseHotkeyOptions extends HotkeyOptions {
  targetRef?: RefObject<HTMLElement | null>;
}

/** Listens to the keys that the app, or whoever uses it, has given to one of its shortcuts. */
export const useAppHotkey = (
  id: string,
  onPress: (event: KeyboardEvent) => void,
  options: UseHotkeyOptions = {},
): void => useHotkey(useAppHotkeys().bindings[id] ?? null, onPress, options);

/** Listens to keys in the scope around it: on the page, or on one element. Without a hotkey, to none. */
export function useHotkey(
  hotkey: HotkeyBinding | null,
  onPress: (event: KeyboardEvent) => void,
  { targetRef, ...options }: UseHotkeyOptions = {},
): void {
  const { defaultOptions, enabled } = use(HotkeyContext);
  const press = useEffectEvent(onPress);
  const wish = { ...defaultOptions.hotkey, ...options };
  const register = useEffectEvent(() => {
    const target = targetRef ? targetRef.current : document;
    if (!target || hotkey === null) return;
    return hotkeyRegistry.register(hotkey, press, { ...wish, target }).unregister;
  });
  const isWanted = enabled && wish.enabled !== false;
  const terms = JSON.stringify([hotkey, wish]);
  useEffect(() => (isWanted ? register() : undefined), [isWanted, terms]);
}
