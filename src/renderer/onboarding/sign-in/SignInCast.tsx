import type { AvatarShape } from '../../../foundation/model/bots/avatarShapes.ts';
import { BotMascot } from '../../platform/mascot/BotMascot.tsx';
import { type BotColor, themeInk } from '../../platform/mascot/design/colors.ts';
import './signInCast.css';

interface Member {
  body: AvatarShape;
  color: BotColor;
  size: number;
  state?: string;
}

const host: Member = { body: 'flower', color: 'purple', size: 120 };

const everyone: readonly Member[] = [
  { body: 'dome', color: 'green', size: 60 },
  { body: 'pebble', color: 'orange', size: 84 },
  { ...host, state: 'happy' },
  { body: 'cloud', color: 'blue', size: 88 },
  { body: 'pumpkin', color: 'yellow', size: 64 },
];

/** The Bots that greet a newcomer. One of them stays while the others are in the browser. */
export const SignInCast = ({ isAlone = false }: { isAlone?: boolean }) => (
  <div className="tamb-sign-in-cast">
    {(isAlone ? [host] : everyone).map(({ body, color, size, state }, index) => (
      <BotMascot
        key={body}
        seed={index}
        body={body}
        appearance={{ ink: themeInk(color), cutout: false }}
        size={size}
        state={state}
        isFollowingPointer
      />
    ))}
  </div>
);
