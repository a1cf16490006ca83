import type { DesktopRuntime } from '../../../desktop-runtime/contract/desktopRuntime.ts';
import type { Picture } from '../../../desktop-runtime/contract/pictures.ts';
import type { System } from '../../../desktop-runtime/contract/system.ts';
import { type Clock, elapsedMs } from '../../../foundation/clock.ts';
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

/** A menu that is drawn anew often mustn't ask a server that is out of reach each time. */
const RETRY_MS = 60_000;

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
  const stills = new Map<string, Picture>();
  const faces = new Map<string, AvatarFace<Picture>>();

  const figureOf = async ({ shape, color }: BotAvatar) => {
    const drawn = await images.bot(shape);
    return drawn && { body: await tint(drawn.body, color, pictures), face: drawn.face };
  };
  /** When each photo failed to load. The Bot's drawing stands in for it until it is asked for again. */
  const missedAt = new Map<string, number>();
  const isDue = ({ key }: BotAvatar) => {
    const missed = missedAt.get(key);
    return !stills.has(key) || (missed !== undefined && elapsedMs(missed, clock.monotonicNow()) > RETRY_MS);
  };
  const photoOf = async ({ key, photo }: BotAvatar) => {
    if (photo === null) return null;
    const bytes = await loadPhoto(photo).catch(() => null);
    const decoded = bytes && (await pictures.decode(bytes));
    const drawn = decoded && (await circularAvatar(decoded, TRAY_ICON_SIZE, pictures));
    if (drawn) missedAt.delete(key);
    else missedAt.set(key, clock.monotonicNow());
    return drawn;
  };
  const drawStill = async (avatar: BotAvatar): Promise<Picture> => {
    const photo = await photoOf(avatar);
    if (photo) return photo;
    const figure = await figureOf(avatar);
    return figure ? faceOnBody(figure, faceFrames[0]!.pose, pictures) : images.brand;
  };
  /** Takes some twenty pictures, so it is done only for the Bot that the icon shows. */
  const drawFace = async (avatar: BotAvatar): Promise<AvatarFace<Picture>> => {
    const figure = (await photoOf(avatar)) ? null : await figureOf(avatar);
    if (!figure) return { kind: 'still', image: stills.get(avatar.key) ?? images.brand };
    const frames = await Promise.all(faceFrames.map(({ pose }) => faceOnBody(figure, pose, pictures)));
    return { kind: 'animated', frames };
  };
  const painter = createTrayPainter<BotAvatar, Picture>({
    show: icon.show,
    product: images.brand,
    // It has been drawn before.
    faceOf: ({ key }) => faces.get(key)!,
    random: Math.random,
    clock,
  });
  const itemOf = createTrayItemBuilder({
    ...parts,
    working: images.working,
    imageOf: ({ key }) => stills.get(key) ?? images.brand,
  });
  const turns = createTaskQueue();
  let isOver = false;

  return {
    isShown: () => icon.isShown,
    show(bots) {
      const shown = turns.run(async () => {
        const items = trayMenuOf(bots, texts);
        const target = bots.find(({ isWaiting }) => isWaiting);
        for (const item of items) {
          if (item.kind !== 'bot' || item.glyph.kind !== 'bot') continue;
          const { avatar } = item.glyph;
          if (!isDue(avatar)) continue;
          stills.set(avatar.key, await drawStill(avatar));
          faces.delete(avatar.key);
        }
        if (target && !faces.has(target.avatar.key))
          faces.set(target.avatar.key, await drawFace(target.avatar));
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
