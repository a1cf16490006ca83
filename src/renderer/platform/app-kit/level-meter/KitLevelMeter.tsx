import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import './KitLevelMeter.css';
import { listen } from './listen.ts';
import { createAudioLevelMeter, type MeterState } from './audioLevelMeter.ts';
import { type LevelHistory, scrollLevelHistory } from './levelHistory.ts';

export interface KitLevelMeterProps {
  /** The sound to measure. Without one, the fallback shows. */
  stream?: MediaStream | null;
  fallback?: ReactNode;
  /** `history` scrolls the loudness of the last seconds. */
  mode?: 'spectrum' | 'history';
  /** What counts as silence, from 0 to 255. */
  noiseFloor?: 'adaptive' | number;
  sensitivity?: number;
  barColor?: string;
  barWidth?: number;
  barGap?: number;
  barRadius?: number;
  height?: number;
  fadeEdges?: boolean;
}

/** In pixels a second. */
const HISTORY_SPEED = 24;

/** How loud a voice is, in bars that fill the width. */
export function KitLevelMeter({
  stream,
  fallback,
  mode = 'spectrum',
  noiseFloor = 'adaptive',
  sensitivity = 1.6,
  barColor,
  barWidth = 3,
  barGap = 3,
  barRadius = barWidth / 2,
  height = 24,
  fadeEdges = false,
}: KitLevelMeterProps) {
  const canvas = useRef<HTMLCanvasElement>(null);

  useEffect(() => {
    const surface = canvas.current;
    const context = surface?.getContext('2d');
    if (!stream || !surface || !context) return;
    let meter: MeterState | null = null;
    let history: LevelHistory | null = null;
    return listen(stream, (spectrum, deltaMs) => {
      const width = surface.clientWidth;
      const scale = devicePixelRatio;
      const slotWidth = barWidth + barGap;
      const count = Math.max(1, Math.floor((width + barGap) / slotWidth));
      const numBars = mode === 'history' ? 1 : count;
      meter = createAudioLevelMeter(meter, { ...spectrum, numBars, sensitivity, noiseFloor, deltaMs });
      if (mode === 'history') {
        const [level = 0] = meter.levels;
        const scrolled = {
          level,
          slotCount: count + 1,
          slotWidth,
          speed: HISTORY_SPEED,
          deltaMs,
          silence: 0,
        };
        history = scrollLevelHistory(history, scrolled);
      }
      const { levels, offset } = history ?? { ...meter, offset: 0 };
      // Setting the size clears the canvas too.
      surface.width = Math.round(width * scale);
      surface.height = Math.round(height * scale);
      context.scale(scale, scale);
      context.fillStyle = getComputedStyle(surface).color;
      context.beginPath();
      levels.forEach((level, index) => {
        const barHeight = Math.max(barWidth, level * height);
        context.roundRect(
          index * slotWidth - offset,
          (height - barHeight) / 2,
          barWidth,
          barHeight,
          barRadius,
        );
      });
      context.fill();
    });
  }, [stream, mode, noiseFloor, sensitivity, barWidth, barGap, barRadius, height]);

  if (!stream) return fallback;
  const style: CSSProperties = { height, color: barColor };
  return (
    <canvas
      ref={canvas}
      className="tamb-kit-level-meter"
      style={style}
      data-fades={fadeEdges || undefined}
      aria-hidden
    />
  );
}
