import { useState } from 'react';
import type { ConnectorSuiteCard } from '../../client/notices/alertCards.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Checkbox } from '../../platform/ui-kit/choices/Checkbox.tsx';
import { text } from './messages.ts';
import { SuiteAppRow } from './SuiteAppRow.tsx';

/** The apps that the question is about. The one that the user started from can't be left out. */
export function SuiteCard({ card, isBusy }: { card: ConnectorSuiteCard; isBusy: boolean }) {
  const say = useTranslate();
  const { tapped, members, onToggle } = card;
  const [left, setLeft] = useState<ReadonlySet<string>>(new Set());
  const toggle = (pluginId: string, isPicked: boolean) => {
    setLeft((before) => {
      const next = new Set(before);
      if (isPicked) next.delete(pluginId);
      else next.add(pluginId);
      return next;
    });
    onToggle(pluginId, isPicked);
  };
  return (
    <div className="tamb-suite-list">
      <label>
        <SuiteAppRow
          app={{ ...tapped, description: say(text.tapped) }}
          leading={<Checkbox checked disabled />}
        />
      </label>
      {members.map((app) => (
        <label key={app.pluginId}>
          <SuiteAppRow
            app={app}
            leading={
              <Checkbox
                checked={!left.has(app.pluginId)}
                disabled={isBusy}
                onCheckedChange={(isPicked) => toggle(app.pluginId, isPicked)}
              />
            }
          />
        </label>
      ))}
    </div>
  );
}
