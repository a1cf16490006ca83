import type { IconName, IconVariant } from '../ui-kit/icon/namedIcons.ts';
import brands from './brands.txt?raw';

/** How an icon that comes with the app is drawn. Paths lie in a box of 24 units; those of brands load on use. */
export type BuiltinIcon =
  | { kind: 'brand'; brand: string }
  | { kind: 'logo'; paths: readonly { d: string; fill: string; fillRule?: 'evenodd' | 'nonzero' }[] }
  | { kind: 'glyph'; name: IconName; variant?: IconVariant }
  | { kind: 'google' };

interface Entry {
  icon: BuiltinIcon;
  color?: string;
}

const slack: BuiltinIcon = {
  kind: 'logo',
  paths: [
    {
      fill: '#e01e5a',
      d: 'M5.14 15.12c0 1.38-1.11 2.49-2.49 2.49S.15 16.5.15 15.12s1.11-2.49 2.49-2.49h2.49zM6.39 15.12c0-1.38 1.11-2.49 2.49-2.49s2.49 1.11 2.49 2.49v6.24c0 1.38-1.11 2.49-2.49 2.49s-2.49-1.11-2.49-2.49z',
    },
    {
      fill: '#36c5f0',
      d: 'M8.88 5.1c-1.38 0-2.49-1.11-2.49-2.49S7.5.11 8.88.11s2.49 1.11 2.49 2.49V5.1zM8.88 6.37c1.38 0 2.49 1.11 2.49 2.49s-1.11 2.5-2.49 2.5H2.63C1.25 11.36.13 10.24.13 8.86s1.11-2.49 2.49-2.49z',
    },
    {
      fill: '#2eb67d',
      d: 'M18.88 8.86c0-1.38 1.11-2.49 2.49-2.49s2.49 1.11 2.49 2.49-1.11 2.49-2.49 2.49h-2.49zM17.63 8.86c0 1.38-1.11 2.49-2.49 2.49s-2.49-1.11-2.49-2.49V2.61C12.64 1.23 13.76.11 15.14.11s2.49 1.11 2.49 2.49z',
    },
    {
      fill: '#ecb22e',
      d: 'M15.14 18.86c1.38 0 2.49 1.11 2.49 2.49s-1.11 2.49-2.49 2.49-2.49-1.11-2.49-2.49v-2.49zM15.14 17.61c-1.38 0-2.49-1.11-2.49-2.49s1.11-2.49 2.49-2.49h6.26c1.38 0 2.49 1.11 2.49 2.49s-1.11 2.49-2.49 2.49z',
    },
  ],
};

const glyphs: Readonly<Record<string, IconName>> = {
  filesystem: 'folder',
  memory: 'brain',
  finance: 'chart-bars',
  localmcp: 'plug',
  sequentialthinking: 'brain',
  playwright: 'globe',
  microsoftteams: 'people',
  teams: 'people',
  outlook: 'mail',
  orvoinbox: 'envelope',
  outlookcalendar: 'calendar',
  mivren: 'mivren-logo',
  mivrencloud: 'mivren-logo',
  mivrengithub: 'mivren-logo',
};

/** By the names that connectors have in telemetry and in the marketplace. */
const entries: ReadonlyMap<string, Entry> = new Map<string, Entry>([
  ...Object.entries(glyphs).map(([id, name]): [string, Entry] => [id, { icon: { kind: 'glyph', name } }]),
  ...brands
    .trim()
    .split('\n')
    .map((line): [string, Entry] => {
      const [id = '', color] = line.split(' ');
      return [id, { icon: { kind: 'brand', brand: id }, ...(color && { color }) }];
    }),
  ['google', { icon: { kind: 'google' } }],
  ['googleworkspace', { icon: { kind: 'google' } }],
  ['slack', { icon: slack }],
]);

export const builtinIconIds = (): IterableIterator<string> => entries.keys();

export const builtinIcon = (iconId: string): BuiltinIcon | undefined => entries.get(iconId)?.icon;

/** A brand's own colour, as six hex digits. */
export const builtinColor = (iconId: string): string | undefined => entries.get(iconId)?.color;
