import type { ReactElement } from 'react';
import type { TeamMember } from '../../../contracts/host/teams.ts';
import { AgentAvatar } from '../../avatars/AgentAvatar.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { PersonOption } from '../../platform/app-kit/info-pane/PersonOption.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { peopleSearch } from '../../platform/search/people.ts';
import { LazyItemSearchMenu, LazyPeopleSearchMenu } from '../search-menus/lazySearchMenus.tsx';
import { text } from './messages.ts';

interface AddMenuProps<Candidate, Id> {
  candidates: readonly Candidate[];
  onAdd(id: Id): void;
  trigger: ReactElement;
}

export function AddMemberMenu({ candidates, onAdd, trigger }: AddMenuProps<AgentRow, string>) {
  const { say, locale } = useTexts();
  return (
    <LazyItemSearchMenu
      trigger={trigger}
      label={say(text.addMember)}
      searchLabel={say(text.searchBots)}
      items={candidates}
      getKey={({ id }) => id}
      getLabel={({ name }) => name}
      render={(bot) => (
        <PersonOption level="body2" avatar={<AgentAvatar agent={bot} size="sm" />} name={bot.name} />
      )}
      search={(query) => peopleSearch(candidates, query, locale, ({ name }) => ({ name, email: '' }))}
      onSelect={({ id }) => onAdd(id)}
    />
  );
}

interface AddPeopleMenuProps extends AddMenuProps<TeamMember, number> {
  /**
   * The search finds them too, or Enter would add the next best match for somebody who is in already. Choosing them
   * does nothing.
   */
  present: readonly TeamMember[];
}

export function AddPeopleMenu({ candidates, present, onAdd, trigger }: AddPeopleMenuProps) {
  const { say, locale } = useTexts();
  return (
    <LazyPeopleSearchMenu
      trigger={trigger}
      label={say(text.addPeople)}
      searchLabel={say(text.searchPeople)}
      items={candidates}
      search={(query) =>
        peopleSearch([...candidates, ...present], query, locale, ({ displayName: name, email }) => ({
          name,
          email,
        }))
      }
      onSelect={({ userId }) => onAdd(userId)}
    />
  );
}
