export type HotkeyEventType = 'keydown' | 'keyup';

export type HotkeyTarget = Document | Window | HTMLElement;

export interface ListenerOptions {
  capture: boolean;
  passive: boolean;
}

/** Takes the registrations of one group that haven't had this event yet. */
export type DispatchKeys = (
  event: KeyboardEvent,
  target: HotkeyTarget,
  eventType: HotkeyEventType,
  options: ListenerOptions,
  newIds: readonly string[],
  /** Whether the event comes for the first time. */
  fresh: boolean,
) => void;

interface Group {
  ids: Set<string>;
  stop(): void;
}

const keyOf = ({ capture, passive }: ListenerOptions) => `${capture} ${passive}`;

/** One pair of listeners serves all registrations of a target that listen in the same way. */
export class TargetListeners {
  readonly #dispatch: DispatchKeys;
  readonly #groups = new Map<HotkeyTarget, Map<string, Group>>();
  #seen = new WeakMap<Event, { ids: Set<string>; groups: Set<Group> }>();

  constructor(dispatch: DispatchKeys) {
    this.#dispatch = dispatch;
  }

  add(target: HotkeyTarget, options: ListenerOptions, id: string): void {
    if (typeof document === 'undefined') return;
    const groups = this.#groups.get(target) ?? new Map<string, Group>();
    this.#groups.set(target, groups);
    const group = groups.get(keyOf(options)) ?? this.#listen(target, options);
    groups.set(keyOf(options), group);
    group.ids.add(id);
  }

  remove(target: HotkeyTarget, options: ListenerOptions, id: string): void {
    const groups = this.#groups.get(target);
    const group = groups?.get(keyOf(options));
    if (!groups || !group?.ids.delete(id) || group.ids.size > 0) return;
    group.stop();
    groups.delete(keyOf(options));
    if (groups.size === 0) this.#groups.delete(target);
  }

  destroy(): void {
    for (const groups of this.#groups.values()) for (const group of groups.values()) group.stop();
    this.#groups.clear();
    this.#seen = new WeakMap();
  }

  #listen(target: HotkeyTarget, options: ListenerOptions): Group {
    const take = (event: Event) => {
      if (event instanceof KeyboardEvent) this.#take(event, target, options, group);
    };
    const group: Group = {
      ids: new Set(),
      stop() {
        for (const type of ['keydown', 'keyup']) target.removeEventListener(type, take, options);
      },
    };
    for (const type of ['keydown', 'keyup']) target.addEventListener(type, take, options);
    return group;
  }

  #take(event: KeyboardEvent, target: HotkeyTarget, options: ListenerOptions, group: Group): void {
    const known = this.#seen.get(event);
    // An event that reaches the same group again was dispatched again.
    const fresh = !known || known.groups.has(group);
    const record = fresh ? { ids: new Set<string>(), groups: new Set<Group>() } : known;
    this.#seen.set(event, record);
    record.groups.add(group);
    const newIds = [...group.ids].filter((id) => !record.ids.has(id));
    for (const id of newIds) record.ids.add(id);
    this.#dispatch(event, target, event.type === 'keyup' ? 'keyup' : 'keydown', options, newIds, fresh);
  }
}
