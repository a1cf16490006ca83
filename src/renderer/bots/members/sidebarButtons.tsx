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

// These stand in rows that are themselves the tab stop.
export function AddToSidebarButton({ onAdd }: { onAdd(): void }) {
  const say = useTranslate();
  return (
    <Button rounded size="sm" variant="secondary" tabIndex={-1} onClick={onAdd}>
      {say(text.add)}
    </Button>
  );
}

// LATER(team-bot-pages): for the rows of the dialog that browses shared Bots.
export function SidebarMembershipButton(props: {
  agent: AgentRow;
  isAdded: boolean;
  onAdd(): void;
  onRemove(): void;
}) {
  const say = useTranslate();
  if (!props.isAdded) return <AddToSidebarButton onAdd={props.onAdd} />;
  const isRequired = mustAlwaysShow(props.agent);
  return (
    <span title={say(isRequired ? text.required : text.removeFromSidebar)}>
      <Button rounded size="sm" variant="ghost" tabIndex={-1} disabled={isRequired} onClick={props.onRemove}>
        {say(text.added)}
      </Button>
    </span>
  );
}
