import { KitChip } from '../../../../platform/app-kit/chips/chips.tsx';
import { KitText } from '../../../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../../../platform/messages/useTranslate.ts';
import { Icon } from '../../../../platform/ui-kit/icon/Icon.tsx';
import { argumentText, type ConnectorCall, connectorCallSummaryOf } from './callSummary.ts';
import './callLines.css';
import { text } from './messages.ts';

const MOST_SHOWN = 200;

/** Many connectors have tools of these names. */
const knownTools = new Map([
  ['search', text.search],
  ['fetch', text.read],
  ['read', text.read],
  ['list', text.list],
]);

/** One line, however much a Bot has written. */
function shownOf(words: string): string {
  const line = words.trim().replace(/\s+/g, ' ');
  return line.length > MOST_SHOWN ? `${line.slice(0, MOST_SHOWN)}…` : line;
}

/** What a Bot has asked a connector for: the tool with what it looked for, and below it the rest. */
export function ConnectorCallLines({ call }: { call: ConnectorCall }) {
  const texts = useTexts();
  const { tool, query, args } = connectorCallSummaryOf(call);
  const knownTool = knownTools.get(tool);
  return (
    <div className="tamb-call-lines">
      <KitText as="p" level="label" color="secondary">
        <Icon name="search" size="sm" />
        {knownTool ? texts.say(knownTool) : <code>{tool}</code>}
        {query !== null && <KitChip label={shownOf(query)} />}
      </KitText>
      {args.length > 0 && (
        <KitText as="p" level="label" color="tertiary">
          <Icon name="code" size="sm" />
          <bdi>
            {args
              .map(({ label, value }) =>
                texts.say(text.argument, {
                  label: shownOf(label),
                  value: shownOf(argumentText(value, texts)),
                }),
              )
              .join(' · ')}
          </bdi>
        </KitText>
      )}
    </div>
  );
}
