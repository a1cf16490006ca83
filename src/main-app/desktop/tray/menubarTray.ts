import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { Picture } from '../../../desktop-runtime/contract/pictures.ts';
import type { System } from '../../../desktop-runtime/contract/system.ts';
import type { Clock } from '../../../foundation/clock.ts';
import { reportDesktopEdgeFailure } from '../../../foundation/errors/edgeFailures.ts';
import type { Texts } from '../../../foundation/messages/texts.ts';
import { createTaskQueue } from '../../../foundation/tasks/taskQueue.ts';
import type { BotAvatar, TrayBot } from './trayBots.ts';
import { faceFrames } from './trayFace.ts';
import { circularAvatar, faceOnBody, loadTrayImages, tint, TRAY_ICON_SIZE } from './trayImages.ts';
import { createTrayItemBuilder, type TrayMenuParts, trayMenuOf } from './trayMenu.ts';
import { type AvatarFace, createTrayPainter } from './trayPainter.ts';

export interface MenubarTrayParts extends Omit<TrayMenuParts, 'working' | 'imageOf' | 'texts'> {
  tray: NonNullable<System['tray']>;
  pictures: DesktopRuntime['pictures'];
  assetsFolder: string;
  texts: Texts;
  clock: Clock;
  /** Null for a photo that can't be had. */
  loadPhoto(key: string): Promise<Uint8Array | null>;
}

export interface MenubarTray {
  isShown(): boolean;
  show(bots: readonly TrayBot[]): void;
  dispose(): void;
}

/** Null when its pictures are missing. */
export async function startMenubarTray(parts: MenubarTrayParts): Promise<MenubarTray | null> {
  const { tray, pictures, assetsFolder, texts, clock, loadPhoto } = parts;
  const images = await loadTrayImages(assetsFolder, pictures);
  if (!images) return null;
  const icon = tray.open(images.brand);
  const faces = new Map<string, AvatarFace<Picture>>();

  const drawFace = async ({ shape, color, photo }: BotAvatar): Promise<AvatarFace<Picture>> => {
    const bytes = photo === null ? null : await loadPhoto(photo).catch(() => null);
    const decoded = bytes && (await pictures.decode(bytes));
    const round = decoded && (await circularAvatar(decoded, TRAY_ICON_SIZE, pictures));
    if (round) return { kind: 'still', image: round };
    const drawn = await images.bot(shape);
    if (!drawn) return { kind: 'still', image: images.brand };
    const figure = { body: await tint(drawn.body, color, pictures), face: drawn.face };
    const frames = await Promise.all(faceFrames.map(({ pose }) => faceOnBody(figure, pose, pictures)));
    return { kind: 'animated', frames };
  };
  /** Every Bot that is shown has been drawn before. */
  const faceOf = ({ key }: BotAvatar) => faces.get(key)!;
  const imageOf = (avatar: BotAvatar) => {
    const face = faceOf(avatar);
    return face.kind === 'still' ? face.image : face.frames[0]!;
  };
  const painter = createTrayPainter<BotAvatar, Picture>({
    show: icon.show,
    product: images.brand,
    faceOf,
    random: Math.random,
    clock,
  });
  const itemOf = createTrayItemBuilder({ ...parts, working: images.working, imageOf });
  const turns = createTaskQueue();
  let isOver = false;

  return {
    isShown: () => icon.isShown,
    show(bots) {
      const shown = turns.run(async () => {
        const items = trayMenuOf(bots, texts);
        const target = bots.find(({ isWaiting }) => isWaiting);
        for (const { avatar } of bots)
          if (!faces.has(avatar.key)) faces.set(avatar.key, await drawFace(avatar));
        if (isOver) return;
        icon.setMenu(items.map(itemOf));
        painter.paint(target ? { agentId: target.id, avatar: target.avatar } : null);
      });
      shown.catch((error: unknown) => reportDesktopEdgeFailure('menubar-tray', 'paint', error));
    },
    dispose() {
      isOver = true;
      painter.dispose();
      icon.close();
    },
  };
}
