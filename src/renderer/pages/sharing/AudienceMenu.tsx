import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useTeamName, useWorkingTeamId } from '../../client/team/useTeams.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import type { Audience } from './applyPeopleChange.ts';
import { text } from './messages.ts';
import { IconMark } from './parts.tsx';

const icons: Readonly<Record<Audience, IconName>> = { listed: 'lock', team: 'people', public: 'globe' };

export interface AudienceMenuProps {
  audience: Audience;
  /** Whether there is a list of people beside the menu. */
  hasList: boolean;
  /** Why an audience can't be chosen. */
  refusals: Partial<Record<Audience, MessageId>>;
  /** While a change is under way, nothing can be chosen, but the button keeps the focus. */
  isBusy: boolean;
  teamId?: number | null;
  /** Whether the team's whole organization is let in with it. */
  hasOrganization?: boolean;
  onPick(audience: Audience): void;
}

/** Chooses who can open a page besides the people who were added. */
export function AudienceMenu(props: AudienceMenuProps) {
  const { audience, hasList, refusals, isBusy, teamId, hasOrganization = false, onPick } = props;
  const say = useTranslate();
  const workingTeamId = useWorkingTeamId();
  const team = useTeamName(teamId ?? workingTeamId);
  const words: Record<Audience, { label: string; detail: string }> = {
    listed: {
      label: say(hasList ? text.listed : text.onlyYou),
      detail: say(hasList ? text.listedDetail : text.onlyYouDetail),
    },
    team: hasOrganization
      ? { label: say(text.yourOrganization), detail: say(text.organizationDetail) }
      : {
          label: say(text.yourTeam),
          detail: team ? say(text.teamDetail, { team }) : say(text.teamDetailUnnamed),
        },
    public: { label: say(text.public), detail: say(text.publicDetail) },
  };
  const { label, detail } = words[audience];
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <button type="button" className="tamb-page-share__audience">
          <IconMark icon={icons[audience]} />
          <span>
            <KitText level="body2">{label}</KitText>
            <KitText level="label" color="tertiary" truncate>
              {detail}
            </KitText>
          </span>
          <Icon name="chevron-down" size="sm" />
        </button>
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom" aria-label={say(text.whoCanOpen)}>
        <KitMenu.RadioGroup
          value={audience}
          onValueChange={(next: Audience) => next !== audience && onPick(next)}
        >
          {(['listed', 'team', 'public'] as const).map((each) => {
            const refusal = each === audience ? undefined : refusals[each];
            return (
              <KitMenu.RadioItem
                key={each}
                value={each}
                leading={<Icon name={icons[each]} size="sm" />}
                description={refusal ? say(refusal) : words[each].detail}
                disabled={isBusy || refusal !== undefined}
                closeOnSelect
              >
                {words[each].label}
              </KitMenu.RadioItem>
            );
          })}
        </KitMenu.RadioGroup>
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
