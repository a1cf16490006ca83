import type { AgentRow } from '../../client/roster/agentRow.ts';
import { mustAlwaysShow } from '../../client/roster/teamFacts.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import './members.css';
import { text } from './messages.ts';

export function PeopleCountBadge({ count }: { count: number }) {
  const say = useTranslate();
  return (
    <KitText
      level="label"
      color="tertiary"
      className="tamb-people-count"
      title={say(text.peopleCount, { count })}
    >
      <Icon name="people" size={12} />
      {say(text.count, { count })}
    </KitText>
  );
}

interface SidebarMembershipProps {
  agent: AgentRow;
  isAdded: boolean;
  /** A row is itself the tab stop. On the Bot's own page the button is a main action. */
  place: 'row' | 'page';
  onAdd(): void;
  onRemove(): void;
}

/** One button for adding and removing, so that it keeps the focus. */
export function SidebarMembershipButton(props: SidebarMembershipProps) {
  const { agent, isAdded, place } = props;
  const say = useTranslate();
  const isRequired = isAdded && mustAlwaysShow(agent);
  const look =
    place === 'row'
      ? ({ size: 'sm', variant: isAdded ? 'ghost' : 'secondary', tabIndex: -1 } as const)
      : // A second press on "Add", when nothing seems to happen, doesn't take the Bot out.
        ({ variant: isAdded ? 'secondary' : 'primary', 'data-step': isAdded ? undefined : '' } as const);
  const removeTitle = say(isRequired ? text.required : text.removeFromSidebar);
  return (
    <span title={isAdded ? removeTitle : undefined}>
      <Button rounded {...look} disabled={isRequired} onClick={isAdded ? props.onRemove : props.onAdd}>
        {say(isAdded ? text.added : text.add)}
      </Button>
    </span>
  );
}
