/** Overlays that belong together and can come to the front among themselves. */
export interface OverlayGroup {
  /** A higher number with each call. */
  claim(): number;
}

export interface OverlayStackEntry {
  declareOpen(isOpen: boolean): void;
  /** To be called when the overlay is mounted. The returned function disarms the entry. */
  arm(): () => void;
  /** Names the element that holds the overlay, until the returned function is called. */
  contain(element: HTMLElement): () => void;
  /** Brings an open overlay above the others of its group. */
  raise(): void;
  /** Only the topmost overlay answers Escape. It marks the key as handled, so that no other does. */
  isTop(): boolean;
}

interface StackMember {
  group: OverlayGroup | undefined;
  claim: number;
  element: HTMLElement | null;
}

/** What is open in this page, lowest first. */
const openStack: StackMember[] = [];

export function createOverlayGroup(): OverlayGroup {
  let last = 0;
  return { claim: () => ++last };
}

/** The group of the panels that open beside each other over the chat. */
export const overlayRaiseGroup: OverlayGroup = createOverlayGroup();

/** An overlay is on the stack exactly while it is both armed and declared open. */
export function createOverlayStackEntry(group?: OverlayGroup): OverlayStackEntry {
  const member: StackMember = { group, claim: 0, element: null };
  let isOpen = false;
  let isArmed = false;

  const settle = () => {
    const at = openStack.indexOf(member);
    if (isOpen && isArmed) {
      if (at < 0) openStack.splice(placeFor(member), 0, member);
    } else if (at >= 0) openStack.splice(at, 1);
  };

  return {
    declareOpen(next) {
      if (next && !isOpen && group) member.claim = group.claim();
      isOpen = next;
      settle();
    },
    arm() {
      isArmed = true;
      settle();
      return () => {
        isArmed = false;
        settle();
      };
    },
    contain(element) {
      member.element = element;
      return () => {
        if (member.element === element) member.element = null;
      };
    },
    raise() {
      if (!group || !isOpen) return;
      member.claim = group.claim();
      const at = openStack.indexOf(member);
      const highest = openStack.findLastIndex((other) => other.group === group);
      if (at < 0 || highest <= at) return;
      openStack.splice(at, 1);
      openStack.splice(highest, 0, member);
    },
    isTop: () => openStack.at(-1) === member,
  };
}

/** What opens last lies on top, but below those of its group that were opened or raised later. */
function placeFor(member: StackMember): number {
  const above = openStack.findIndex(
    ({ group, claim }) => group !== undefined && group === member.group && claim > member.claim,
  );
  return above < 0 ? openStack.length : above;
}

/** The element of the topmost overlay, if that overlay has named one. */
export const topSurface = (): HTMLElement | null => openStack.at(-1)?.element ?? null;

export const isAnyOverlayOpen = (): boolean => openStack.length > 0;
