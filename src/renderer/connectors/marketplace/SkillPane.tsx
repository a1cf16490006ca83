import { useState } from 'react';
import type { OfferedTeams } from '../../../contracts/coordinator/skillPublishing.ts';
import type { Skill } from '../../../contracts/coordinator/skill.ts';
import type { EffectivePlugin } from '../../../contracts/host/connectors.ts';
import { skillBodyOf } from '../../../foundation/model/bots/skillFrontMatter.ts';
import { skillKeyOf, skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { MarkdownProseView } from '../../chat/markdown/MarkdownProseView.tsx';
import { useAction } from '../../client/actions/useAction.ts';
import { useAlert } from '../../client/notices/useAlert.ts';
import { useClient } from '../../client/useClient.tsx';
import { useIsMounted } from '../../platform/behaviours/useIsMounted.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { reportOutcome } from '../../platform/errorReports.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useNavigation } from '../../platform/navigation/views/NavigationProvider.tsx';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { DetailHero } from '../plugin-detail/frame.tsx';
import { loadPublishTeams, PublishButtonLabel, type PublishTeams } from './actions/publishing.tsx';
import { useMarketplace } from './marketplaceContext.ts';
import { text } from './messages.ts';
import { text as publishText } from './actions/messages.ts';
import type { MarketplaceData } from './useMarketplaceData.ts';
import { useOwnUserId } from './useOwnUserId.ts';

/** A skill of the open Bot. The user may also give one of their own to a team. */
export function SkillPane({ skill, agentId }: { skill: Skill; agentId: string }) {
  const { locale } = useTexts();
  return (
    <article className="tamb-plugins-detail">
      <DetailHero
        icon={
          <span className="tamb-plugins-detail__tile">
            <Icon name="book" size="lg" />
          </span>
        }
        title={skillTitleOf(skill.name, locale)}
        description={skill.description}
        actions={
          <>
            {skill.source === 'user' && <PublishMenu {...{ skill, agentId }} />}
            <RunButton {...{ skill, agentId }} />
          </>
        }
      />
      <div className="tamb-marketplace__skill">
        <MarkdownProseView content={skillBodyOf(skill.body)} />
      </div>
    </article>
  );
}

/** The Bot says in its chat what came of it. */
function RunButton({ skill, agentId }: { skill: Skill; agentId: string }) {
  const { say, locale } = useTexts();
  const navigation = useNavigation();
  const { workflows } = useClient();
  const { actions } = useMarketplace();
  const isMounted = useIsMounted();
  const running = useAction(async () => {
    try {
      await workflows.own.runNow(agentId, skill.id);
      // If the user has gone on meanwhile, they stay where they are.
      if (isMounted()) navigation.pop('overlay');
    } catch (error) {
      actions.tellFailure(error, skillTitleOf(skill.name, locale));
    }
  });
  return (
    <Button size="lg" isPending={running.isPending} onClick={() => running.dispatch()}>
      {say(text.runNow)}
    </Button>
  );
}

/** The plugin as which the user has published a skill. Teammates may have published another of the same name. */
function usePublishedSkill(
  skillName: string,
  effectivePlugins: MarketplaceData['effectivePlugins'],
): EffectivePlugin | undefined {
  const ofThatName = [...effectivePlugins.values()].filter(
    ({ name, unpublishableFromTeamId }) =>
      unpublishableFromTeamId !== undefined && skillKeyOf(name) === skillKeyOf(skillName),
  );
  const ownUserId = useOwnUserId(ofThatName[0]?.teamPublisher?.teamId);
  return ofThatName.find(
    ({ teamPublisher }) => ownUserId !== undefined && teamPublisher?.userId === ownUserId,
  );
}

type Step = 'publishing' | 'updating' | 'unpublishing';

function PublishMenu({ skill, agentId }: { skill: Skill; agentId: string }) {
  const { say, locale } = useTexts();
  const { mcp, workflows } = useClient();
  const { raise } = useAlert();
  const { data, actions } = useMarketplace();
  const [teams, setTeams] = useState<PublishTeams | null>(null);
  const [step, setStep] = useState<Step | null>(null);
  const [isSyncConfirmed, setSyncConfirmed] = useState(false);
  const published = usePublishedSkill(skill.name, data.effectivePlugins);

  const change = async (next: Step, write: () => Promise<unknown>) => {
    setStep(next);
    setSyncConfirmed(false);
    try {
      await write();
      setSyncConfirmed(next !== 'unpublishing');
    } catch (error) {
      actions.tellFailure(error, skillTitleOf(skill.name, locale));
    } finally {
      // A write that seems to have failed may have arrived.
      reportOutcome('published-skill', Promise.all([mcp.refreshCatalog(), mcp.refreshEffectivePlugins()]));
      setStep(null);
    }
  };
  const named = { id: agentId, workflowId: skill.id };
  const publishTo = ({ teamId }: OfferedTeams['teams'][number]) =>
    change('publishing', () => workflows.own.publishSkill({ ...named, skillName: skill.name, teamId }));
  const unpublish = async ({ pluginId }: EffectivePlugin) => {
    const isConfirmed = await raise({
      kind: 'confirm',
      title: say(publishText.unpublishTitle, { name: skillTitleOf(skill.name, locale) }),
      description: say(publishText.unpublishOwn),
      confirmLabel: say(publishText.unpublish),
      destructive: true,
      initialFocus: 'cancel',
    });
    if (isConfirmed) await change('unpublishing', () => workflows.own.unpublishSkill({ ...named, pluginId }));
  };
  const load = () => void loadPublishTeams(() => workflows.own.skillPublishTargets(agentId)).then(setTeams);

  return (
    <KitMenu.Root onOpenChange={(isOpen) => isOpen && !published && load()}>
      <KitMenu.Trigger>
        <Button size="lg" disabled={step !== null}>
          <PublishButtonLabel
            busyLabel={step && say(publishText[step])}
            isSyncConfirmed={isSyncConfirmed}
            isPublished={published !== undefined}
          />
        </Button>
      </KitMenu.Trigger>
      <KitMenu.Content minWidth={200} placement="bottom-end" aria-label={say(publishText.publish)}>
        {published ? (
          <>
            <KitMenu.Item
              leading={<Icon name="refresh" />}
              onSelect={() =>
                void change('updating', () =>
                  workflows.own.resyncPublishedSkill({ ...named, pluginId: published.pluginId }),
                )
              }
            >
              {say(publishText.updatePublished)}
            </KitMenu.Item>
            <KitMenu.Item
              tone="danger"
              leading={<Icon name="trash" color="red" />}
              onSelect={() => void unpublish(published)}
            >
              {say(publishText.unpublish)}
            </KitMenu.Item>
          </>
        ) : teams?.kind === 'ready' ? (
          teams.teams.map((team) => (
            <KitMenu.Item
              key={team.teamId}
              leading={<Icon name="people" />}
              onSelect={() => void publishTo(team)}
            >
              {say(publishText.publishTo, { team: team.name })}
            </KitMenu.Item>
          ))
        ) : teams ? (
          <KitMenu.Item disabled>{teams.reason}</KitMenu.Item>
        ) : (
          <KitMenu.LoadingState />
        )}
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
