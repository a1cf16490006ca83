const aliases = {
  neutral: undefined,
  info: 'blue',
  success: 'green',
  warning: 'yellow',
  danger: 'red',
} as const;

export type Tone =
  | 'accent'
  | 'secondary'
  | 'tertiary'
  | 'monochrome'
  | 'blue'
  | 'cyan'
  | 'green'
  | 'magenta'
  | 'orange'
  | 'purple'
  | 'red'
  | 'yellow';

/** The tones that are a colour. */
export type Hue = Exclude<Tone, 'secondary' | 'tertiary' | 'monochrome'>;

/** Callers may also name what a tone says; "neutral" asks for none. */
export type ToneName = Tone | keyof typeof aliases;

export const normalizeTone = (tone: ToneName | undefined): Tone | undefined =>
  tone !== undefined && tone in aliases ? aliases[tone as keyof typeof aliases] : (tone as Tone | undefined);
