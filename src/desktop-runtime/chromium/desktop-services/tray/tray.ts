import { createTaskQueue } from '../../../../foundation/tasks/taskQueue.ts';
import { nameOnDesktop } from '../../../../foundation/system/nameOnDesktop.ts';
import type { Picture } from '../../../contract/pictures.ts';
import type { MenuItem, System, TrayIcon } from '../../../contract/system.ts';
import { rasterOf } from '../../../pictures/raster.ts';
import { BUS, type BusObject, type DesktopBus, openBus } from '../bus.ts';
import { offerMenu } from './menuService.ts';

const WATCHER_NAME = 'org.kde.StatusNotifierWatcher';
const WATCHER: BusObject = {
  service: WATCHER_NAME,
  path: '/StatusNotifierWatcher',
  interface: WATCHER_NAME,
  isOptional: true,
};
const PROPERTIES: BusObject = { ...WATCHER, interface: 'org.freedesktop.DBus.Properties' };
const ICON: Omit<BusObject, 'service'> = {
  path: '/StatusNotifierItem',
  interface: 'org.kde.StatusNotifierItem',
};

type Pixmap = [width: number, height: number, bytes: Buffer];

export const createTray = (appName: string, env: NodeJS.ProcessEnv): NonNullable<System['tray']> => ({
  open: (picture) => openTrayIcon(picture, appName, env),
});

/** An icon in the desktop's panel, for as long as there is one: panels come and go, and the icon waits for the next. */
function openTrayIcon(picture: Picture, appName: string, env: NodeJS.ProcessEnv): TrayIcon {
  let isShown = false;
  let isClosed = false;
  let isTaken = false;
  let items: readonly MenuItem[] = [];
  let face = picture;

  const item = {
    Category: 'ApplicationStatus',
    Id: nameOnDesktop(appName),
    Title: appName,
    Status: 'Active',
    WindowId: 0,
    IconName: '',
    IconPixmap: [] as Pixmap[],
    ToolTip: ['', [], appName, ''],
    /** There is nothing to press but the menu. */
    ItemIsMenu: true,
    Menu: '/',
  };
  /** An icon that moves shows the same few pictures again and again. */
  const converted = new WeakMap<Picture, Pixmap[]>();
  const drawFace = async (bus: DesktopBus) => {
    const drawn = face;
    item.IconPixmap =
      converted.get(drawn) ?? (await Promise.all([1, 2].map((scale) => pixmapOf(drawn, scale))));
    converted.set(drawn, item.IconPixmap);
    bus.tell(ICON, 'NewIcon');
  };
  const open = async () => {
    const bus = await openBus('session', env);
    if (isClosed) {
      bus.close();
      throw new Error('the tray was closed while it opened');
    }
    const menu = offerMenu(bus);
    item.Menu = menu.path;
    bus.offer(ICON.path, iconDescription, item);
    const register = async () => {
      // The panel reads the picture as soon as it takes the icon.
      await drawFace(bus);
      await bus.ask(WATCHER, 'RegisterStatusNotifierItem', 's', ICON.path);
      isTaken = true;
      await menu.set(items).catch(() => {});
      isShown = await bus.ask<boolean>(
        PROPERTIES,
        'Get',
        'ss',
        WATCHER_NAME,
        'IsStatusNotifierHostRegistered',
      );
    };
    const lose = () => {
      isTaken = false;
      isShown = false;
      menu.noteClosed();
    };
    bus.onSignal(BUS, 'NameOwnerChanged', (name: string, _before: string, owner: string) => {
      if (name !== WATCHER_NAME) return;
      lose();
      if (owner) join();
    });
    bus.onSignal(WATCHER, 'StatusNotifierHostRegistered', join);
    bus.onSignal(WATCHER, 'StatusNotifierHostUnregistered', () => (isShown = false));
    return { bus, menu, register, lose };
  };
  const opened = open();
  const turns = createTaskQueue();
  /** Runs changes in order, and none where there is no bus. */
  const change = (run: (line: Awaited<typeof opened>) => Promise<void>) =>
    void turns.run(async () => run(await opened)).catch(() => {});
  const join = () => change(({ register, lose }) => register().catch(lose));

  join();
  return {
    get isShown() {
      return isShown;
    },
    show(next: Picture) {
      face = next;
      // The icon may blink all day, and drawing it costs as much where no panel shows it.
      change(async ({ bus }) => {
        if (isTaken) await drawFace(bus);
      });
    },
    setMenu(next: readonly MenuItem[]) {
      items = next;
      // Its pictures take a large library to draw, which a desktop without a panel never needs.
      change(async ({ menu }) => {
        if (isTaken) await menu.set(items);
      });
    },
    close() {
      isClosed = true;
      isShown = false;
      opened.then(
        ({ bus }: { bus: DesktopBus }) => bus.close(),
        () => {},
      );
    },
  };
}

const iconDescription = {
  name: ICON.interface,
  methods: {},
  signals: { NewIcon: [''] },
  properties: {
    Category: 's',
    Id: 's',
    Title: 's',
    Status: 's',
    WindowId: 'i',
    IconName: 's',
    IconPixmap: 'a(iiay)',
    ToolTip: '(sa(iiay)ss)',
    ItemIsMenu: 'b',
    Menu: 'o',
  },
};

/** As panels take it: alpha, red, green and blue, the colours not multiplied. */
async function pixmapOf(picture: Picture, scale: number): Promise<Pixmap> {
  const { width, height, data } = rasterOf(await picture.pixels(scale));
  const bytes = Buffer.alloc(data.length);
  for (let at = 0; at < data.length; at += 4)
    bytes.set([data[at + 3]!, data[at]!, data[at + 1]!, data[at + 2]!], at);
  return [width, height, bytes];
}
