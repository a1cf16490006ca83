import { APP_ORIGIN } from '../schemes/addresses.ts';
import type { SystemWindow } from './systemWindow.ts';

const TITLE = '_NET_WM_NAME';
const ADDRESS = new URL(APP_ORIGIN).host;

/** Until a page has its title, the browser shows its address above the window and on the taskbar. */
export async function keepAddressOffTitle({ id, properties }: SystemWindow): Promise<void> {
  const [, appName = ''] = (await properties.readText(id, 'WM_CLASS')).split('\0');
  const look = async () => {
    const title = await properties.readText(id, TITLE);
    if (title.startsWith(ADDRESS)) await properties.writeText(id, TITLE, appName, 'UTF8_STRING');
  };
  properties.onChanged(id, TITLE, () => void look().catch(() => {}));
  await look();
}
