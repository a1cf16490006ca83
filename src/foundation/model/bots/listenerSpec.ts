// LATER(listeners): tells which platforms a routine needs connected.

/** What a routine listens for: one listener, or a group of them. */
export type ListenerSpec<Listener extends { type: string }> =
  Listener | { type: 'group'; listeners: readonly Listener[] };

export const listenerSpecHasType = <Listener extends { type: string }>(
  spec: ListenerSpec<Listener>,
  type: Listener['type'],
): boolean => ('listeners' in spec ? spec.listeners : [spec]).some((listener) => listener.type === type);
