import { skillTitleOf } from '../../../../foundation/model/bots/skillNames.ts';
import { plainFileName } from '../../../../foundation/model/files/plainFileName.ts';
import type { CellView } from '../../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../../foundation/resources/readState.ts';
import type { Client } from '../../../client/client.ts';
import { fileNameOf, withoutFiles } from '../../../client/skills/fileSkills.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import { botResourceRowsOf } from '../../manage/connectors/botResources.ts';
import { credentialLineOf } from '../../manage/connectors/credentialActions.ts';

export const RESOURCE_KINDS = ['files', 'skills', 'credentials', 'logins', 'connectors'] as const;
export type ResourceKind = (typeof RESOURCE_KINDS)[number];

export interface ResourceRow {
  key: string;
  title: string;
  meta?: string;
  /** Set for a file that is kept among the Bot's skills. */
  skillName?: string;
}

/** One kind of what a Bot carries, over the store that holds it. */
export interface ResourceList {
  snapshots: CellView<ReadState<unknown>>;
  rows(): ResourceRow[];
  reread(): Promise<void>;
  /** Absent for what stays with the Bot. */
  makePrivate?(row: ResourceRow): Promise<unknown>;
}

interface Store<Value> {
  snapshotsFor(key: string): CellView<ReadState<Value>>;
  reread(key: string): Promise<void>;
}

function listOf<Value>(
  store: Store<Value>,
  key: string,
  rowsOf: (value: Value) => ResourceRow[],
): ResourceList {
  const snapshots = store.snapshotsFor(key);
  return {
    snapshots,
    reread: () => store.reread(key),
    rows() {
      const value = shownValue(snapshots.get());
      return value ? rowsOf(value) : [];
    },
  };
}

const described = ({ name, description }: { name: string; description: string }): ResourceRow => ({
  key: name,
  title: name,
  meta: description,
});

export function resourceListsOf(
  { orvoBotFiles, workflows, orvoBotSecrets, teamBotLogins, orvoBotPlugins }: Client,
  { id: agentId, serverId }: { id: string; serverId: string },
): Record<ResourceKind, ResourceList> {
  const { botSkills } = workflows;
  const files = listOf(orvoBotFiles, agentId, (listing) =>
    listing.files.map(({ name }) => ({ key: name, title: plainFileName(name) })),
  );
  const fileSkills = listOf(botSkills, agentId, (skills) =>
    skills
      .filter((skill) => fileNameOf(skill) !== '')
      .map((skill) => ({
        key: `skill:${skill.name}`,
        title: plainFileName(fileNameOf(skill)),
        skillName: skill.name,
      })),
  );
  return {
    files: {
      ...files,
      rows: () => [...files.rows(), ...fileSkills.rows()],
      makePrivate: ({ key, skillName }) =>
        skillName === undefined
          ? orvoBotFiles.makePrivate({ agentId, name: key })
          : botSkills.makePrivate({ agentId, name: skillName }),
    },
    skills: {
      ...listOf(botSkills, agentId, (skills) =>
        withoutFiles(skills).map((skill) => ({
          ...described(skill),
          title: skillTitleOf(skill.name, texts.get().locale),
        })),
      ),
      makePrivate: ({ key }) => botSkills.makePrivate({ agentId, name: key }),
    },
    credentials: listOf(orvoBotSecrets, serverId, (secrets) => secrets.map(described)),
    // Their passwords stay in the vault; the Bot signs in with them for whoever uses it.
    logins: listOf(teamBotLogins, serverId, botResourceRowsOf['vault-login']),
    connectors: listOf(orvoBotPlugins, agentId, ({ plugins }) =>
      plugins
        .filter(({ isBotSkills }) => !isBotSkills)
        .map((plugin) => {
          const isShared = plugin.credential && plugin.credential.source !== 'per_user';
          const meta = isShared && credentialLineOf(texts.get(), plugin);
          const title = plugin.displayName || plugin.name;
          return { key: plugin.pluginId, title, ...(meta && { meta }) };
        }),
    ),
  };
}
