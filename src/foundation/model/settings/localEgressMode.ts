/** Whether the user's box may reach the web through this computer; `member` leaves it to the user. */
export type LocalEgressMode = 'always_on' | 'always_off' | 'member';

export const tambLocalEgressAllowedOfMode = (mode: LocalEgressMode): boolean => mode !== 'always_off';

export const tambLocalEgressForcedOnOfMode = (mode: LocalEgressMode): boolean => mode === 'always_on';

/** The stored mode. Both members are absent while no team has set one. */
export interface StoredLocalEgressMode {
  localEgressMode?: 'always_on';
  localEgressAllowed?: boolean;
}

export function localEgressModeOf(stored: StoredLocalEgressMode): LocalEgressMode | undefined {
  if (stored.localEgressMode) return stored.localEgressMode;
  if (stored.localEgressAllowed === undefined) return undefined;
  return stored.localEgressAllowed ? 'member' : 'always_off';
}

export const storedLocalEgressMode = (mode: LocalEgressMode | undefined): StoredLocalEgressMode => ({
  ...(mode === 'always_on' && { localEgressMode: mode }),
  ...(mode && { localEgressAllowed: tambLocalEgressAllowedOfMode(mode) }),
});
