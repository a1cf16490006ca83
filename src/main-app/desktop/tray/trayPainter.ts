import type { Clock } from '../../../foundation/clock.ts';
import { playFace } from './trayFace.ts';

export type AvatarFace<Image> =
  { kind: 'still'; image: Image } | { kind: 'animated'; frames: readonly Image[] };

/** The Bot that the icon stands for. */
export interface PaintTarget<Avatar> {
  agentId: string;
  avatar: Avatar;
}

export interface TrayPainterParts<Avatar, Image> {
  show(image: Image): void;
  product: Image;
  faceOf(avatar: Avatar): AvatarFace<Image>;
  random(): number;
  clock: Pick<Clock, 'schedule'>;
}

export interface TrayPainter<Avatar> {
  /** Without a target, the icon is the app's own. */
  paint(target: PaintTarget<Avatar> | null): void;
  dispose(): void;
}

export function createTrayPainter<Avatar extends { key: string }, Image>(
  parts: TrayPainterParts<Avatar, Image>,
): TrayPainter<Avatar> {
  const { show, product, faceOf, random, clock } = parts;
  let current: string | null = null;
  let stop = () => {};
  const halt = () => {
    stop();
    stop = () => {};
  };
  return {
    paint(target) {
      if (!target) {
        if (current === null) return;
        halt();
        current = null;
        return show(product);
      }
      const face = faceOf(target.avatar);
      const key = [target.agentId, target.avatar.key, face.kind].join('/');
      if (key === current) return;
      halt();
      current = key;
      if (face.kind === 'still') show(face.image);
      else stop = playFace({ frames: face.frames, show, random, clock });
    },
    dispose: halt,
  };
}
