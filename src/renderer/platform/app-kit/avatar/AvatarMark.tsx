import { type CSSProperties, type Ref, useState } from 'react';
import type { AvatarShape } from '../../../../foundation/model/bots/avatarShapes.ts';
import { BotMascot } from '../../mascot/BotMascot.tsx';
import { type BotColor, themeInk } from '../../mascot/design/colors.ts';
import type { MascotEngine } from '../../mascot/engine/engine.ts';
import { type AvatarSizeProps, avatarPx } from './sizes.ts';
import './AvatarMark.css';
import { useDozing } from '../../mascot/useDozing.ts';

export interface AvatarMarkProps extends AvatarSizeProps {
  /** Whom the mark stands for. Another key makes a new mark, instead of changing the look of this one. */
  avatarKey: string;
  shape: AvatarShape;
  color: BotColor;
  photoUrl?: string | null | undefined;
  /** What the Bot is doing. Without it the mark stands still. */
  state?: string | undefined;
  /** Pokes the mark; null while a photo is shown. */
  markRef?: Ref<MascotEngine>;
  className?: string;
  style?: CSSProperties | undefined;
}

/** A Bot: its photo, or its body in its colour. It is named beside its picture, so screen readers pass it by. */
export function AvatarMark({
  avatarKey,
  shape,
  color,
  photoUrl,
  state,
  markRef,
  size = 'md',
  fillPx,
  className,
  style,
}: AvatarMarkProps) {
  const [failedUrl, setFailedUrl] = useState<string>();
  const sizePx = avatarPx(size, fillPx);
  const isDozing = useDozing(state === 'idle');
  if (photoUrl && photoUrl !== failedUrl) {
    return (
      <img
        className={className ? `tamb-avatar-photo ${className}` : 'tamb-avatar-photo'}
        src={photoUrl}
        width={sizePx}
        height={sizePx}
        alt=""
        draggable={false}
        style={style}
        onError={() => setFailedUrl(photoUrl)}
      />
    );
  }
  return (
    <BotMascot
      key={avatarKey}
      ref={markRef}
      body={shape}
      appearance={{ ink: themeInk(color), cutout: false }}
      size={sizePx}
      state={state}
      isStatic={state === undefined}
      isPlaying={!isDozing}
      // An idle face moves so little that nobody sees the frames between.
      maxFrameRate={state === 'idle' ? 30 : 60}
      className={className}
      style={style}
    />
  );
}
