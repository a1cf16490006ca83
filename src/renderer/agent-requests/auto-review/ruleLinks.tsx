import { type ReactNode, use } from 'react';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { KitHoverCard } from '../../platform/app-kit/floating/KitHoverCard.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './notice/messages.ts';
import './ruleNotice.css';
import type { NoticedRule } from './ruleNotices.ts';

/** A text may mark its link: "Allowed by <0>your rules</0>". */
function withLink(description: string, link: (label: string) => ReactNode): ReactNode {
  const [, before, label, after] = /^(.*?)<0>(.*?)<\/0>(.*)$/s.exec(description) ?? [];
  return label === undefined ? (
    description
  ) : (
    <>
      {before}
      {link(label)}
      {after}
    </>
  );
}

const BY_RULES = {
  allowed: { user: text.allowedByUser, team: text.allowedByTeam },
  asked: { user: text.askedByUser, team: text.askedByTeam },
};

interface RulesLinkDescriptionProps {
  /** Shown when no rule applied. */
  description?: string;
  /** What the rules did. */
  effect?: keyof typeof BY_RULES;
  rules: readonly NoticedRule[];
}

/** Says that rules applied, shows them, and leads to where they can be changed. */
export function RulesLinkDescription({ description, effect = 'allowed', rules }: RulesLinkDescriptionProps) {
  const say = useTranslate();
  const shell = use(ShellActionsContext);
  const [first] = rules;
  if (!first) return description;
  const list = (
    <ul className="tamb-rule-list">
      {rules.map((rule, index) => (
        <li key={index}>
          <small>{say(text[rule.source])}</small>
          <p dir="auto">{rule.text}</p>
        </li>
      ))}
    </ul>
  );
  return withLink(say(BY_RULES[effect][first.source]), (label) => (
    <KitHoverCard aria-label={say(text.rules)} content={list}>
      <button
        type="button"
        className="tamb-rule-link"
        onClick={() => shell?.openSettings?.({ pane: 'general', anchor: 'auto-review' })}
      >
        {label}
      </button>
    </KitHoverCard>
  ));
}

/** Links to the server's page in the marketplace. */
export function ServerLinkDescription({
  description,
  setting,
}: {
  description: string;
  setting: { serverId: string; serverName: string };
}) {
  const shell = use(ShellActionsContext);
  const open = () => shell?.openReference?.({ kind: 'mcp-server', id: setting.serverId }, setting.serverName);
  return withLink(description, (label) => (
    <button type="button" className="tamb-rule-link" onClick={open}>
      {label}
    </button>
  ));
}
