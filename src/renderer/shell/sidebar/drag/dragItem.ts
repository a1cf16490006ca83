import { isOneOf, isUnknownRecord } from '../../../../foundation/validate/records.ts';

const KINDS = ['agent', 'pinned-tile', 'section', 'section-body', 'pin-grid', 'agent-list'] as const;
export type DragKind = (typeof KINDS)[number];

/** Something in the sidebar that is dragged, or dropped on. */
export class SidebarDragItem {
  readonly kind: DragKind;
  readonly id: string;
  /** What a screen reader calls it during a drag. */
  readonly displayName: string | null;

  private constructor(kind: DragKind, id: string, displayName: string | null = null) {
    this.kind = kind;
    this.id = id;
    this.displayName = displayName;
  }

  static agent = (id: string, name: string) => new SidebarDragItem('agent', id, name);
  static pinnedTile = (id: string, name: string) => new SidebarDragItem('pinned-tile', id, name);
  static section = (id: string, name?: string) => new SidebarDragItem('section', id, name);
  static sectionBody = (id: string, name?: string) => new SidebarDragItem('section-body', id, name);
  static pinGrid = () => new SidebarDragItem('pin-grid', 'zone');
  static pinGridEmpty = () => new SidebarDragItem('pin-grid', 'empty');
  static agentList = () => new SidebarDragItem('agent-list', 'zone');

  /** Reads an item or its payload. Null for anything that isn't from the sidebar. */
  static read(value: unknown): SidebarDragItem | null {
    if (value instanceof SidebarDragItem) return value;
    return isUnknownRecord(value) && value.tambDndData instanceof SidebarDragItem ? value.tambDndData : null;
  }

  /** Reads the attributes that `dragSource` and `dropTarget` set. */
  static ofElement({ dataset }: HTMLElement): SidebarDragItem | null {
    const { dragKind, dropKind, dndId, dndName } = dataset;
    const kind = dragKind ?? dropKind;
    return isOneOf(KINDS, kind) && dndId !== undefined ? new SidebarDragItem(kind, dndId, dndName) : null;
  }

  get dndId(): string {
    return `tamb-sidebar-${this.kind}:${this.id}`;
  }

  get payload(): { tambDndData: SidebarDragItem } {
    return { tambDndData: this };
  }
}

// The list only marks its elements. The drag library is loaded later, and finds them by these attributes.
const identity = ({ id, displayName }: SidebarDragItem) => ({
  'data-dnd-id': id,
  'data-dnd-name': displayName ?? undefined,
});
export const dragSource = (item: SidebarDragItem) => ({ 'data-drag-kind': item.kind, ...identity(item) });
export const dropTarget = (item: SidebarDragItem) => ({ 'data-drop-kind': item.kind, ...identity(item) });
