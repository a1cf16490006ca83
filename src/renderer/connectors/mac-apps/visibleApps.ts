import type { MacAppKey } from './macApps.ts';

export interface MacCategory {
  key: 'mac';
  label: string;
}

/** The category of the user's Mac. Null on other computers. */
export function useMacCategory(_: { enabled: boolean }): MacCategory | null {
  return null;
}

/** In the order of their table, and only those that the query names. */
export function useVisibleMacApps(_query = ''): readonly MacAppKey[] {
  return [];
}

export function useConnectedMacApps(_: readonly MacAppKey[]): readonly MacAppKey[] {
  return [];
}
