import { clampFraction, ProgressBox, type ProgressBoxProps } from './ProgressBox.tsx';
import './ProgressPie.css';

const gap = 1;
const ringWidth = 1;

export interface ProgressPieProps extends ProgressBoxProps {
  /** From 0 to 1. */
  value?: number;
  /** In pixels, without the ring. */
  radius?: number;
  color?: string;
}

export function ProgressPie({
  value = 0,
  radius = 5,
  color = 'var(--mivren-text-secondary)',
  ...rest
}: ProgressPieProps) {
  const fraction = clampFraction(value);
  const side = 2 * (radius + 1) + ringWidth + 2;
  const centre = side / 2;
  return (
    <ProgressBox {...rest} kind="ui-progress-pie" value={value}>
      <svg
        className="ui-progress-pie-svg"
        data-progress-pie-visual=""
        data-progress-value={fraction}
        width={side}
        height={side}
        viewBox={`0 0 ${side} ${side}`}
        aria-hidden
      >
        <circle
          cx={centre}
          cy={centre}
          r={radius + 1}
          fill="none"
          stroke={`color-mix(in srgb, ${color} 60%, transparent)`}
          strokeWidth={ringWidth}
        />
        {fraction === 1 && <circle cx={centre} cy={centre} r={radius - gap} fill={color} />}
        {fraction > 0 && fraction < 1 && <path d={wedge(centre, radius - gap, fraction)} fill={color} />}
      </svg>
    </ProgressBox>
  );
}

/** Clockwise from twelve o'clock. */
function wedge(centre: number, radius: number, fraction: number): string {
  const angle = fraction * 2 * Math.PI - Math.PI / 2;
  const end = `${centre + radius * Math.cos(angle)} ${centre + radius * Math.sin(angle)}`;
  const isLarge = fraction > 0.5 ? 1 : 0;
  return `M${centre} ${centre}L${centre} ${centre - radius}A${radius} ${radius} 0 ${isLarge} 1 ${end}Z`;
}
