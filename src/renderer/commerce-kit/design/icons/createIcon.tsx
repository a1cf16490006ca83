import type { ComponentProps } from 'react';

type Shape = string | { evenOdd: string };

/** A shape whose inner outlines are holes. */
export const evenOdd = (path: string): Shape => ({ evenOdd: path });

export type IconProps = ComponentProps<'svg'>;

/** An icon as large as the text around it, and in its colour. */
export const createIcon =
  (name: string, ...shapes: Shape[]) =>
  (props: IconProps) => (
    <svg
      viewBox="0 0 24 24"
      fill="currentColor"
      width="1em"
      height="1em"
      display="flex"
      role="img"
      data-icon={name}
      {...props}
    >
      {shapes.map((shape) =>
        typeof shape === 'string' ? (
          <path key={shape} d={shape} />
        ) : (
          <path key={shape.evenOdd} d={shape.evenOdd} fillRule="evenodd" clipRule="evenodd" />
        ),
      )}
    </svg>
  );
