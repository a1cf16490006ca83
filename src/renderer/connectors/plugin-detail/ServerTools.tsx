import { use, useEffect } from 'react';
import type { McpServerSummary, McpServerTool } from '../../../contracts/host/connectors.ts';
import { useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { KitNotice } from '../../platform/app-kit/banner/KitNotice.tsx';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { McpServerToolsRow, useServerTools } from '../McpServerToolsRow.tsx';
import { text } from './messages.ts';
import { type GroupLevel, type ToolGroup, type ToolLevels, useToolLevels } from './toolLevels.ts';

/** The backend keeps levels for the servers that it lists, by their numbers, and for those of the product. */
const hasToolLevels = (serverId: string) => /^\d+$|^orvo:/.test(serverId);

export const ServerTools = ({ server }: { server: McpServerSummary }) =>
  hasToolLevels(server.id) ? <ToolsWithLevels server={server} /> : <McpServerToolsRow server={server} />;

function ToolsWithLevels({ server }: { server: McpServerSummary }) {
  return useServerTools(server.id).row({
    value: (tools) =>
      tools.length === 0 ? <McpServerToolsRow server={server} /> : <LevelledTools {...{ server, tools }} />,
  });
}

interface LevelledToolsProps {
  server: McpServerSummary;
  tools: readonly McpServerTool[];
}

function LevelledTools({ server, tools }: LevelledToolsProps) {
  const say = useTranslate();
  const levels = useToolLevels(server, tools);
  const logExposure = useLogGateExposure();
  useEffect(() => logExposure('tamb_tool_allowlist'), [logExposure]);
  const groups: [ToolGroup, readonly McpServerTool[]][] = [
    ['reads', tools.filter(({ isReadOnly }) => isReadOnly)],
    ['writes', tools.filter(({ isReadOnly }) => !isReadOnly)],
  ];
  return (
    <>
      <div className="tamb-settings-section__card">
        {groups.map(([group, members]) =>
          members.length === 0
            ? null
            : [
                <GroupRow key={group} {...{ group, levels }} />,
                ...members.map((tool) => <ToolRow key={tool.name} {...{ tool, levels }} />),
              ],
        )}
      </div>
      {levels.hasFailed && <KitNotice role="alert" sentiment="danger" title={say(text.saveFailed)} />}
      <ToolsFooter />
    </>
  );
}

const levelNames = {
  auto_review: text.autoReview,
  always_allow: text.alwaysAllow,
  needs_approval: text.needsApproval,
};

function GroupRow({ group, levels }: { group: ToolGroup; levels: ToolLevels }) {
  const say = useTranslate();
  const { lock, autoReview } = levels.lock;
  const level = levels.groupLevel(group);
  const offered: GroupLevel[] = [
    // Without reviews, the two mean the same.
    ...(autoReview === 'off' ? [] : (['auto_review'] as const)),
    ...(lock === 'locked' && level !== 'always_allow' ? [] : (['always_allow'] as const)),
    'needs_approval',
  ];
  return (
    <div className="tamb-plugins-detail__tool-group">
      <SettingLine label={say(text[group])}>
        <KitSelect<GroupLevel>
          ariaLabel={say(text[group])}
          options={offered.map((value) => ({ value, label: say(levelNames[value]) }))}
          value={level}
          disabled={lock === 'pending'}
          onValueChange={(next) => next && levels.setGroup(group, next)}
        />
      </SettingLine>
    </div>
  );
}

function ToolRow({ tool, levels }: { tool: McpServerTool; levels: ToolLevels }) {
  const say = useTranslate();
  const level = levels.toolLevel(tool);
  const isLocked = levels.lock.lock === 'locked' && level !== 'always_allow';
  const options = [
    { value: 'auto_review', label: say(text.asAbove) } as const,
    ...(isLocked ? [] : [{ value: 'always_allow', label: say(text.alwaysAllow) } as const]),
    { value: 'needs_approval', label: say(text.needsApproval) } as const,
    { value: 'blocked', label: say(text.blocked) } as const,
  ];
  return (
    <SettingLine
      label={<bdi>{tool.name}</bdi>}
      description={tool.description && <bdi>{tool.description}</bdi>}
    >
      <KitSelect
        ariaLabel={tool.name}
        options={options}
        value={level}
        disabled={levels.lock.lock === 'pending'}
        onValueChange={(next) => next && levels.setTool(tool, next)}
      />
    </SettingLine>
  );
}

/** What else decides about tools, and where that is set. */
function ToolsFooter() {
  const say = useTranslate();
  const openSettings = use(ShellActionsContext)?.openSettings;
  return (
    <KitText as="p" level="label" color="tertiary" className="tamb-plugins-detail__footer">
      {say(text.toolsNote)}{' '}
      {openSettings && (
        <button
          type="button"
          className="tamb-plugins-detail__link"
          onClick={() => openSettings({ pane: 'general', anchor: 'auto-review' })}
        >
          {say(text.openSetting)}
        </button>
      )}
    </KitText>
  );
}
