import { phraseGap } from '../../../foundation/messages/joinPhrasePieces.ts';
import { use, useEffect } from 'react';
import type { McpServerSummary, McpServerTool } from '../../../contracts/host/connectors.ts';
import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { useLogGateExposure } from '../../client/experiments/featureGates.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { ExpandableText } from '../../platform/app-kit/text/ExpandableText.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { McpServerToolsRow, useServerTools } from '../McpServerToolsRow.tsx';
import { text } from './messages.ts';
import {
  changeNoteOf,
  type GroupLevel,
  hasToolLevels,
  type ToolGroup,
  type ToolLevels,
  useToolLevels,
} from './toolLevels.ts';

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
      <ToolsFooter note={changeNoteOf(levels, tools)} />
    </>
  );
}

const levelNames = {
  auto_review: text.autoReview,
  always_allow: text.alwaysAllow,
  needs_approval: text.needsApproval,
  blocked: text.blocked,
};

function GroupRow({ group, levels }: { group: ToolGroup; levels: ToolLevels }) {
  const say = useTranslate();
  return (
    <div className="tamb-plugins-detail__tool-group">
      <SettingLine label={say(text[group])} failure={levels.hasGroupFailed(group) && say(text.saveFailed)}>
        <KitSelect<GroupLevel>
          ariaLabel={say(text[group])}
          options={levels.groupChoices(group).map((value) => ({ value, label: say(levelNames[value]) }))}
          value={levels.isKnown ? levels.groupLevel(group) : null}
          disabled={!levels.isKnown}
          onValueChange={(next) => next && levels.setGroup(group, next)}
        />
      </SettingLine>
    </div>
  );
}

function ToolRow({ tool, levels }: { tool: McpServerTool; levels: ToolLevels }) {
  const say = useTranslate();
  return (
    <SettingLine
      label={
        <>
          <bdi className="tamb-plugins-detail__tool" title={tool.name}>
            {tool.name}
          </bdi>
          {tool.description && (
            <ExpandableText level="label" color="tertiary" dir="auto">
              {tool.description}
            </ExpandableText>
          )}
        </>
      }
      failure={levels.hasToolFailed(tool) && say(text.saveFailed)}
    >
      <KitSelect
        ariaLabel={tool.name}
        options={levels.toolChoices(tool).map((value) => ({
          value,
          label: say(value === 'auto_review' ? text.asAbove : levelNames[value]),
        }))}
        value={levels.isKnown ? levels.toolLevel(tool) : null}
        disabled={!levels.isKnown}
        onValueChange={(next) => next && levels.setTool(tool, next)}
      />
    </SettingLine>
  );
}

/** What holds for the tools, and where else that is set. */
function ToolsFooter({ note }: { note: MessageId }) {
  const { say, locale } = useTexts();
  const openSettings = use(ShellActionsContext)?.openSettings;
  return (
    <KitText as="p" level="label" color="tertiary" className="tamb-plugins-detail__footer">
      {say(note)}
      {phraseGap(locale)}
      {openSettings && (
        <button
          type="button"
          className="tamb-plugins-detail__link"
          onClick={() => openSettings({ pane: 'general', anchor: 'auto-review' }, { isOver: true })}
        >
          {say(text.openSetting)}
        </button>
      )}
    </KitText>
  );
}
