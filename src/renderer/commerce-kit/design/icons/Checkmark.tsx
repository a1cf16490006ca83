import type { IconProps } from './createIcon.tsx';

/** Also the length of a dash, so that moving the dash by as much draws the mark. */
const strokeLength = 1;

export const Checkmark = (props: IconProps) => (
  <svg viewBox="0 0 24 24" fill="none" width="1em" height="1em" {...props}>
    <path
      d="M5.5 12.5l4.5 4.5 9-9.5"
      stroke="currentColor"
      strokeWidth={3}
      strokeLinecap="round"
      strokeLinejoin="round"
      pathLength={strokeLength}
      strokeDasharray={strokeLength}
    />
  </svg>
);
