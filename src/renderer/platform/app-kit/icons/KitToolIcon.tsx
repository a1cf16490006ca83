import { Icon } from '../../ui-kit/icon/Icon.tsx';
import type { IconName } from '../../ui-kit/icon/namedIcons.ts';
import type { Hue } from '../../ui-kit/styling/tone.ts';
import { hueVariables } from '../chips/hueVariables.ts';
import './KitToolIcon.css';

interface ToolEntry {
  tint: Hue;
  icon24: IconName;
  icon36: IconName;
}

const same = (tint: Hue, icon: IconName): ToolEntry => ({ tint, icon24: icon, icon36: icon });

/** What Bots work with. */
const tools = {
  terminal: same('purple', 'terminal'),
  files: same('yellow', 'folder'),
  browser: same('blue', 'globe'),
  search: same('cyan', 'search'),
  mail: same('red', 'mail'),
  messages: same('green', 'chat-bubble'),
  calendar: same('orange', 'calendar'),
  computer: { tint: 'magenta', icon24: 'device-desktop', icon36: 'window-pointer-arrow' },
  images: same('magenta', 'image'),
  code: same('purple', 'code'),
  connector: same('cyan', 'plug'),
} satisfies Record<string, ToolEntry>;

export type ToolKind = keyof typeof tools;

export const toolKinds = Object.keys(tools) as ToolKind[];

export function KitToolIcon({ kind, size }: { kind: ToolKind; size: 24 | 36 }) {
  const { tint, icon24, icon36 }: ToolEntry = tools[kind];
  return (
    <span
      className="tamb-kit-tool-icon"
      data-kind={kind}
      data-size={size}
      style={hueVariables(tint)}
      aria-hidden
    >
      <Icon name={size === 24 ? icon24 : icon36} size={size === 24 ? 'xs' : 'lg'} />
    </span>
  );
}
