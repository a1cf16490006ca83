import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../../platform/ui-kit/choices/Checkbox.tsx';
import { text } from './messages.ts';
import './skills.css';

interface SkillPickRowProps {
  name: string;
  selected: boolean;
  /** Absent once the choice is made. */
  onToggle: (() => void) | undefined;
  onView(): void;
}

export function SkillPickRow({ name, selected, onToggle, onView }: SkillPickRowProps) {
  const say = useTranslate();
  return (
    <li className="tamb-skill-pick">
      <label>
        <Checkbox checked={selected} disabled={!onToggle} onCheckedChange={onToggle} />
        <bdi>{name}</bdi>
      </label>
      <Button size="sm" variant="ghost" aria-label={say(text.viewNamed, { name })} onClick={onView}>
        {say(text.view)}
      </Button>
    </li>
  );
}
