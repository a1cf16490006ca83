import { useMemo, useState } from 'react';
import type { BotPlugin, BotPluginListing } from '../../../contracts/host/botContents.ts';
import type { Skill } from '../../../contracts/coordinator/skill.ts';
import type { ArgsOf } from '../../../contracts/host/mainEdge.ts';
import type { McpServerConfig } from '../../../foundation/mcp/mcpConfig.ts';
import { useAction } from '../actions/useAction.ts';
import { changedElsewhere } from '../changedElsewhere.ts';
import type { PluginEdit, PluginEntry } from '../directory/botPlugins.ts';
import { type ReadView, shownValueOf } from '../reads/readView.tsx';
import { useKeyedStoreRead } from '../reads/useStoreRead.ts';
import type { NewBotSkill } from '../skills/workflows.ts';
import { useClient } from '../useClient.tsx';
import { text } from './messages.ts';

const PLUGINS = { name: 'team-bot-plugins', copy: text.pluginsFailed };
const SKILLS = { name: 'team-bot-skills', copy: text.skillsFailed };

interface TeamBotWrites {
  isPending: boolean;
  /** Failure of the last write, or null. */
  writeFailed: unknown;
}

/** The skills that a team Bot carries for all who use it. */
export interface TeamBotContextAccess extends TeamBotWrites {
  skills: ReadView<Skill[]>;
  /** Undefined until they were read once. */
  known: readonly Skill[] | undefined;
  /** Answers how many were added. */
  addSkills(skills: readonly NewBotSkill[]): Promise<number>;
  /** Refuses when somebody else has changed the skill since `from` was read. */
  updateSkill(from: Skill, change: NewBotSkill): Promise<void>;
  removeSkill(name: string): Promise<void>;
}

export interface TeamBotPluginsAccess extends TeamBotWrites {
  listing: ReadView<BotPluginListing>;
  known: BotPluginListing | undefined;
  /** `variables`: the values that the plugin can't do without. */
  add(pluginId: string, variables?: PluginVariables): Promise<unknown>;
  /**
   * A variable that isn't given keeps its value. Refuses when somebody else has given the first values since `from` was
   * read.
   */
  setVariables(
    from: Pick<BotPlugin, 'pluginId' | 'hasConfiguredVariables'>,
    variables: PluginVariables,
  ): Promise<unknown>;
  remove(pluginId: string): Promise<unknown>;
  createCustom(server: CustomServerDescription): Promise<unknown>;
  /** Refuses when somebody else has changed the server since `from` was read. */
  updateCustom(
    from: { pluginId: string; mcpConfigJson?: string },
    server: CustomServerDescription,
  ): Promise<unknown>;
}

type PluginVariables = ArgsOf<'setOrvoBotAgentPluginVariables'>['variables'];

interface CustomServerDescription {
  name: string;
  config: McpServerConfig;
}

export interface TeamBotAccess {
  contextAccess: TeamBotContextAccess;
  pluginsAccess: TeamBotPluginsAccess;
}

const configJsonOf = ({ name, config }: CustomServerDescription) =>
  JSON.stringify({ mcpServers: { [name]: config } });

const linkOf = ({ pluginId }: { pluginId: string }): PluginEntry => ({ kind: 'plugin', pluginId });

/** What a team Bot carries, and what its managers do with it. Without a Bot, nothing is read. */
export function useTeamBotAccess(agentId: string | null): TeamBotAccess {
  const { orvoBotPlugins, workflows } = useClient();
  const { botSkills } = workflows;
  const bot = agentId ?? '';
  const listing = useKeyedStoreRead(PLUGINS, agentId, orvoBotPlugins);
  const skills = useKeyedStoreRead(SKILLS, agentId, botSkills).emptyAs([]);
  const context = useAction((write: () => Promise<unknown>) => write());
  const plugins = useAction((write: () => Promise<unknown>) => write());
  /** Configurations that were sent from here. One whose answer was lost may have landed, and is nobody else's change. */
  const [sentConfigs] = useState(() => new Set<string | undefined>());

  const contextAccess = useMemo((): TeamBotContextAccess => {
    const { isPending, failure: writeFailed, run } = context;
    return {
      isPending,
      writeFailed,
      skills,
      known: shownValueOf(skills),
      async addSkills(added) {
        let count = 0;
        await run(async () => (count = await botSkills.addAll(bot, added)));
        return count;
      },
      async updateSkill(from, change) {
        await run(() => botSkills.update(bot, from, change));
      },
      async removeSkill(name) {
        await run(() => botSkills.remove({ agentId: bot, name }));
      },
    };
  }, [bot, botSkills, context, skills]);

  const pluginsAccess = useMemo((): TeamBotPluginsAccess => {
    const { isPending, failure: writeFailed, run } = plugins;
    const edit = (change: PluginEdit) => orvoBotPlugins.edit(bot, change);
    const changeOf = (pluginId: string, variables: PluginVariables) => ({
      agentId: bot,
      pluginId,
      variables,
      mergeWithStored: true,
    });
    return {
      isPending,
      writeFailed,
      listing,
      known: shownValueOf(listing),
      add: (pluginId, variables) =>
        run(async () => {
          await edit((linked) => [
            ...linked.filter((one) => one.pluginId !== pluginId).map(linkOf),
            linkOf({ pluginId }),
          ]);
          if (variables) await orvoBotPlugins.setUp(changeOf(pluginId, variables));
        }),
      setVariables: ({ pluginId, hasConfiguredVariables }, variables) =>
        run(() =>
          orvoBotPlugins[hasConfiguredVariables ? 'setVariables' : 'setUp'](changeOf(pluginId, variables)),
        ),
      remove: (pluginId) =>
        run(() => edit((linked) => linked.filter((one) => one.pluginId !== pluginId).map(linkOf))),
      createCustom: (server) =>
        run(() =>
          edit((linked) => [
            ...linked.map(linkOf),
            {
              kind: 'inline',
              name: server.name,
              displayName: server.name,
              description: '',
              mcpConfigJson: configJsonOf(server),
            },
          ]),
        ),
      updateCustom: ({ pluginId, mcpConfigJson }, server) =>
        run(() =>
          edit((linked) => {
            const now = linked.find((one) => one.pluginId === pluginId);
            const isSeen = now?.mcpConfigJson === mcpConfigJson || sentConfigs.has(now?.mcpConfigJson);
            if (!now || !isSeen) throw changedElsewhere(text.serverChanged);
            sentConfigs.add(configJsonOf(server));
            return linked.map((one) =>
              one === now
                ? { kind: 'config-update', pluginId, mcpConfigJson: configJsonOf(server) }
                : linkOf(one),
            );
          }),
        ),
    };
  }, [bot, listing, orvoBotPlugins, plugins, sentConfigs]);

  return { contextAccess, pluginsAccess };
}
