import { lazy, Suspense } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { KitShimmerText } from './activity.tsx';
import './KitOrbitSpinner.css';
import { KitText } from '../text/KitText.tsx';
import { text } from '../messages.ts';

export interface KitOrbitSpinnerProps {
  isPaused?: boolean;
  label?: string;
  /** In pixels. */
  size?: number;
}

/** For waits that fill a whole view. */
export function KitOrbitSpinner({ isPaused = false, label, size = 56 }: KitOrbitSpinnerProps) {
  const say = useTranslate();
  return (
    <span className="tamb-kit-orbit-spinner">
      <Suspense fallback={<span style={{ width: size, height: size }} />}>
        <Orbit size={size} isPlaying={!isPaused} />
      </Suspense>
      <KitText level="label">
        <KitShimmerText isPaused={isPaused}>{label ?? say(text.loading)}</KitShimmerText>
      </KitText>
    </span>
  );
}

/** Most waits end before the mascot is there; without it the words still say what goes on. */
const Orbit = lazy(() =>
  import('../../mascot/BotMascot.tsx').then(
    ({ BotMascot }) => ({
      default: (options: { size: number; isPlaying: boolean }) => (
        <BotMascot
          {...options}
          body="blob"
          state="orbit"
          appearance={{ ink: 'var(--mivren-icon-secondary)', cutout: true }}
        />
      ),
    }),
    () => ({ default: ({ size }: { size: number }) => <span style={{ width: size, height: size }} /> }),
  ),
);
