import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { PersonMonogramAvatar } from '../../../avatars/PersonAvatar.tsx';
import { ToolIcon } from '../../../platform/brand-icons/ToolIcon.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import type { MentionEntry } from './mentionEntries.ts';
import type { SkillMenuEntry } from './skillEntries.ts';

const PICTURE_PX = 20;

const routineGlyph = <Icon name="clock" className="tamb-automation-tint" />;

export function MentionRowIcon({ entry: { icon, label } }: { entry: MentionEntry }) {
  switch (icon.kind) {
    case 'agent':
      return <AgentAvatar agent={icon.agent} fillPx={PICTURE_PX} />;
    case 'person':
      return <PersonMonogramAvatar person={{ ...icon.person, name: label }} sizePx={PICTURE_PX} />;
    case 'group':
      return <Icon name="people-3" />;
    case 'everyone':
      return <Icon name="at" />;
    case 'tool':
      return <ToolIcon iconId={icon.iconId} iconUrl={icon.iconUrl} name={label} size={PICTURE_PX} />;
    case 'glyph':
      return icon.name === 'clock' ? routineGlyph : <Icon name={icon.name} />;
  }
}

export function SkillMenuRowIcon({ entry }: { entry: SkillMenuEntry }) {
  if (entry.kind === 'action') return <Icon name="command" />;
  if (entry.icon) return <ToolIcon {...entry.icon} name={entry.label} size={PICTURE_PX} />;
  return entry.tag === 'automation' ? routineGlyph : <Icon name="cube" />;
}
