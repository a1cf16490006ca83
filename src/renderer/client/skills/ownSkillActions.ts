import type { MethodArgs } from '../../../contracts/coordinator/methodTable.ts';
import { type SkillSpec, skillsIn } from '../../../contracts/coordinator/skill.ts';
import type { EffectivePlugin } from '../../../contracts/host/connectors.ts';
import type { ModuleDeps } from '../clientModule.ts';
import { withLostWriteCheck } from '../reads/withLostWriteCheck.ts';
import { hasSkill, type OverwriteSkill } from './overwriteSkill.ts';

/** Reads the user's skills again once the write has ended, and only then tells how it went. */
type Change = (agentId: string | null, write: Promise<unknown>) => Promise<void>;

const listOf = (source: ModuleDeps['source'], id: string) => () => source.getAgentWorkflows({ id });

/** What the user does with their own skills. The box has them, and is asked through any Bot. */
export const ownSkillActions = (
  source: ModuleDeps['source'],
  change: Change,
  overwrite: OverwriteSkill,
  readPlugins: () => Promise<EffectivePlugin[]>,
) => ({
  create: (id: string, spec: SkillSpec) =>
    change(
      id,
      withLostWriteCheck(source.createAgentWorkflow({ id, spec }), listOf(source, id), hasSkill(spec)),
    ),
  /** Refuses when a Bot or another device has changed the skill since `from` was read. */
  update: (id: string, workflowId: string, spec: SkillSpec, from: SkillSpec) =>
    change(
      id,
      overwrite(from, spec, listOf(source, id), () => source.updateAgentWorkflow({ id, workflowId, spec })),
    ),
  remove: (id: string, workflowId: string) =>
    change(
      id,
      withLostWriteCheck(
        source.deleteAgentWorkflow({ id, workflowId }),
        listOf(source, id),
        (listed) => !skillsIn(listed).some((skill) => skill.id === workflowId),
      ),
    ),

  install: (id: string, from: { markdown: string } | { url: string }) =>
    change(
      id,
      'url' in from
        ? source.importAgentWorkflowUrl({ id, ...from })
        : source.importAgentWorkflowText({ id, ...from }),
    ),
  /** Has the box fetch the skills that the installed plugins bring. */
  syncPluginSkills: () => change(null, source.syncPluginSkills()),

  skillPublishTargets: (id: string) => source.getSkillPublishTargets({ id }),
  publishSkill: (skill: MethodArgs<'publishSkill'>) => change(skill.id, source.publishSkill(skill)),
  resyncPublishedSkill: (skill: MethodArgs<'resyncPublishedSkill'>) =>
    change(skill.id, source.resyncPublishedSkill(skill)),
  unpublishSkill: (skill: MethodArgs<'unpublishSkill'>) =>
    change(skill.id, orAsUnpublished(source.unpublishSkill(skill), skill.pluginId, readPlugins)),
  unpublishPluginListing: ({
    agentId: id,
    ...listing
  }: {
    agentId: string;
    pluginId: string;
    teamId: number;
  }) =>
    change(
      id,
      orAsUnpublished(source.unpublishPluginListing({ id, ...listing }), listing.pluginId, readPlugins),
    ),
  hasRestorablePluginListingCopy: (pluginId: string) => source.hasRestorablePluginListingCopy({ pluginId }),
});

const orAsUnpublished = (
  write: Promise<unknown>,
  pluginId: string,
  readPlugins: () => Promise<EffectivePlugin[]>,
) =>
  withLostWriteCheck(
    write.then((): EffectivePlugin[] => []),
    readPlugins,
    (plugins) => !plugins.some((plugin) => plugin.pluginId === pluginId),
  );
