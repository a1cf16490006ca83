import { createContext, type ReactNode, use, useState } from 'react';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { invariant } from '../../foundation/errors/invariant.ts';
import { configRefusalTextOf } from '../client/integrations/mcp/connectorTexts.ts';
import { KitNotice } from '../platform/app-kit/banner/KitNotice.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import './settingsRows.css';

export interface SettingsNotice {
  kind: 'error';
  text: string;
}

export type ShowSettingsNotice = (notice: SettingsNotice) => void;

const NoticeContext = createContext<ShowSettingsNotice | null>(null);

/** Shows the latest failure of the settings inside it, below them and always in sight. */
export function SettingsSurface({ children }: { children: ReactNode }) {
  const say = useTranslate();
  const [notice, setNotice] = useState<SettingsNotice | null>(null);
  return (
    <NoticeContext value={setNotice}>
      {children}
      {notice && (
        <div className="tamb-settings-notice">
          <KitNotice
            role="alert"
            sentiment="danger"
            title={notice.text}
            dismiss={{ kind: 'close', label: say(text.dismiss) }}
            onDismiss={() => setNotice(null)}
          />
        </div>
      )}
    </NoticeContext>
  );
}

export function useShowSettingsNotice(): ShowSettingsNotice {
  const show = use(NoticeContext);
  invariant(show, 'useShowSettingsNotice requires a SettingsSurface above it.');
  return show;
}

export const settingsFailureText = (error: unknown): string =>
  configRefusalTextOf(error) ?? errorMessage(error);

/** Shows a failure in a notice instead of throwing it. */
export async function runWithSettingsNotice(
  action: () => Promise<unknown>,
  show: ShowSettingsNotice,
): Promise<void> {
  try {
    await action();
  } catch (error) {
    show({ kind: 'error', text: settingsFailureText(error) });
  }
}
