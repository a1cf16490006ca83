import { type CSSProperties, type ReactNode, useEffect, useRef } from 'react';
import './KitLevelMeter.css';
import { listen } from './listen.ts';
import { spectrumLevels } from './spectrumLevels.ts';

export interface KitLevelMeterProps {
  /** The sound to measure. Without one, the fallback shows. */
  stream?: MediaStream | null;
  fallback?: ReactNode;
  mode?: 'spectrum';
  sensitivity?: number;
  barColor?: string;
  barWidth?: number;
  barGap?: number;
  barRadius?: number;
  height?: number;
  fadeEdges?: boolean;
}

/** How loud a voice is, in bars that fill the width. */
export function KitLevelMeter({
  stream,
  fallback,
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
    let levels: number[] = [];
    return listen(stream, (spectrum) => {
      const width = surface.clientWidth;
      const scale = devicePixelRatio;
      const count = Math.max(1, Math.floor((width + barGap) / (barWidth + barGap)));
      levels = spectrumLevels(spectrum, levels, { count, sensitivity });
      // Setting the size clears the canvas too.
      surface.width = Math.round(width * scale);
      surface.height = Math.round(height * scale);
      context.scale(scale, scale);
      context.fillStyle = getComputedStyle(surface).color;
      context.beginPath();
      levels.forEach((level, index) => {
        const barHeight = Math.max(barWidth, level * height);
        context.roundRect(
          index * (barWidth + barGap),
          (height - barHeight) / 2,
          barWidth,
          barHeight,
          barRadius,
        );
      });
      context.fill();
    });
  }, [stream, sensitivity, barWidth, barGap, barRadius, height]);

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
