import type { MenuItem } from '../../../contract/system.ts';
import type { Picture } from '../../../contract/pictures.ts';
import type { DesktopBus } from '../bus.ts';

/** Draws nothing: the panel reads the menu, and says what the user has chosen. */
export interface MenuService {
  readonly path: string;
  set(items: readonly MenuItem[]): Promise<void>;
  /** The panel has gone, and can't tell that it no longer shows the menu. */
  noteClosed(): void;
}

type Properties = [name: string, value: [signature: string, value: unknown]][];
/** An item with its own items, as it goes over the bus. */
type Layout = [id: number, properties: Properties, items: [signature: string, layout: Layout][]];

interface Entry {
  id: number;
  item: Exclude<MenuItem, 'line'> | null;
  properties: Properties;
  items: Entry[];
}

const PATH = '/MenuBar';
const NAME = 'com.canonical.dbusmenu';
const LAYOUT = '(ia{sv}av)';
const ICON_PX = 16;

export function offerMenu(bus: DesktopBus): MenuService {
  const icons = new WeakMap<Picture, Promise<Uint8Array>>();
  let entries = new Map<number, Entry>();
  let earlier = entries;
  let isOpen = false;
  /** A change waits here while the menu is open, or the items would move under the pointer. */
  let due: (() => void) | null = null;
  let revision = 1;
  let lastId = 0;

  const iconOf = (picture: Picture) => {
    const icon = icons.get(picture) ?? picture.resize(ICON_PX, ICON_PX, 'best').encode('png');
    icons.set(picture, icon);
    return icon;
  };
  const entryOf = async (item: MenuItem, known: Map<number, Entry>): Promise<Entry> => {
    // An item that was chosen a moment ago may be gone by now, and its number must not have become another's.
    const id = ++lastId;
    const entry: Entry =
      item === 'line'
        ? { id, item: null, properties: [['type', ['s', 'separator']]], items: [] }
        : {
            id,
            item,
            properties: propertiesOf(item, item.picture && (await iconOf(item.picture))),
            items: await Promise.all((item.items ?? []).map((inner) => entryOf(inner, known))),
          };
    known.set(id, entry);
    return entry;
  };
  const root: Entry = { id: 0, item: null, properties: [['children-display', ['s', 'submenu']]], items: [] };
  entries.set(0, root);

  const layoutOf = ({ id, properties, items }: Entry, depth: number): Layout => [
    id,
    properties,
    depth === 0 ? [] : items.map((entry) => [LAYOUT, layoutOf(entry, depth - 1)]),
  ];
  const setOpen = (next: boolean) => {
    isOpen = next;
    due?.();
    due = null;
  };
  const hear = (id: number, event: string) => {
    // Some panels close the menu first, and then tell what was chosen.
    if (event === 'clicked') (entries.get(id) ?? earlier.get(id))?.item?.onChosen?.();
    else if (id === root.id && (event === 'opened' || event === 'closed')) setOpen(event === 'opened');
  };
  const propertiesById = (ids: readonly number[]) =>
    (ids.length > 0 ? ids : [...entries.keys()]).flatMap((id) => {
      const entry = entries.get(id);
      return entry ? [[id, entry.properties]] : [];
    });

  bus.offer(
    PATH,
    {
      name: NAME,
      methods: {
        GetLayout: [
          'iias',
          `u${LAYOUT}`,
          ['parentId', 'recursionDepth', 'propertyNames'],
          ['revision', 'layout'],
        ],
        GetGroupProperties: ['aias', 'a(ia{sv})', ['ids', 'propertyNames'], ['properties']],
        GetProperty: ['is', 'v', ['id', 'name'], ['value']],
        Event: ['isvu', '', ['id', 'eventId', 'data', 'timestamp'], []],
        EventGroup: ['a(isvu)', 'ai', ['events'], ['idErrors']],
        AboutToShow: ['i', 'b', ['id'], ['needUpdate']],
        AboutToShowGroup: ['ai', 'aiai', ['ids'], ['updatesNeeded', 'idErrors']],
      },
      signals: {
        LayoutUpdated: ['ui', 'revision', 'parent'],
        ItemsPropertiesUpdated: ['a(ia{sv})a(ias)', 'updatedProps', 'removedProps'],
      },
      properties: { Version: 'u', TextDirection: 's', Status: 's', IconThemePath: 'as' },
    },
    {
      Version: 3,
      TextDirection: 'ltr',
      Status: 'normal',
      IconThemePath: [],
      GetLayout: (id: number, depth: number) => [revision, layoutOf(entries.get(id) ?? root, depth)],
      GetGroupProperties: propertiesById,
      GetProperty: (id: number, name: string) =>
        entries.get(id)?.properties.find(([known]) => known === name)?.[1] ?? ['s', ''],
      Event: hear,
      EventGroup(events: [number, string][]) {
        for (const [id, event] of events) hear(id, event);
        return [];
      },
      AboutToShow: () => false,
      AboutToShowGroup: () => [[], []],
    },
  );

  return {
    path: PATH,
    async set(items) {
      const known = new Map<number, Entry>([[0, root]]);
      const next = await Promise.all(items.map((item) => entryOf(item, known)));
      due = () => {
        root.items = next;
        earlier = entries;
        entries = known;
        revision += 1;
        bus.tell({ path: PATH, interface: NAME }, 'LayoutUpdated', 'ui', revision, 0);
      };
      if (!isOpen) setOpen(false);
    },
    noteClosed: () => setOpen(false),
  };
}

function propertiesOf(item: Exclude<MenuItem, 'line'>, icon: Uint8Array | undefined): Properties {
  const properties: Properties = [
    // An underscore would mark the next letter as the item's key.
    ['label', ['s', item.label.replaceAll('_', '__')]],
    ['enabled', ['b', item.isEnabled !== false]],
  ];
  if (icon) properties.push(['icon-data', ['ay', Buffer.from(icon)]]);
  if (item.keys) properties.push(['shortcut', ['aas', [keysOf(item.keys)]]]);
  if (item.items) properties.push(['children-display', ['s', 'submenu']]);
  if (item.isTicked !== undefined)
    properties.push(['toggle-type', ['s', 'checkmark']], ['toggle-state', ['i', item.isTicked ? 1 : 0]]);
  return properties;
}

const keyNames: Readonly<Record<string, string>> = {
  CommandOrControl: 'Control',
  CmdOrCtrl: 'Control',
  Meta: 'Super',
  ',': 'comma',
};
const keysOf = (text: string) => text.split('+').map((name) => keyNames[name] ?? name);
