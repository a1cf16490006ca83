import { useId } from 'react';
import type { ArgsOf } from '../../../../contracts/host/mainEdge.ts';
import type { OnePasswordConnection } from '../../../../contracts/host/onePassword.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import type { useCredentialMint } from '../../../client/integrations/credentials/useCredentialMint.ts';
import { useTypedForm } from '../../../client/answers/useTypedForm.ts';
import { useAction } from '../../../client/actions/useAction.ts';
import { KitSecretInput } from '../../../platform/app-kit/fields/KitSecretInput.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { Icon } from '../../../platform/ui-kit/icon/Icon.tsx';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { refusalTextOf } from './refusalText.ts';

const VAULT_NAME = 'Orvo Bot';

interface ServiceAccountFormProps {
  mint: ReturnType<typeof useCredentialMint>;
  /** The connection to renew, with the same vault of the same account. */
  renewed?: OnePasswordConnection | undefined;
}

/** 1Password shows a token only once, so it is kept until the host has it: in memory, and nowhere else. */
export function ServiceAccountForm({ mint, renewed }: ServiceAccountFormProps) {
  const say = useTranslate();
  const connectionId = renewed?.connectionId;
  const hintId = useId();
  const [token, setToken, forget] = useTypedForm(`one-password-token:${connectionId ?? ''}`, '');
  const connecting = useAction(async (wish: ArgsOf<'startCredentialMint'>) => {
    await mint.start({ ...wish, ...(connectionId && { connectionId }) });
    setToken('');
    forget();
  });
  const readiness = shownValue(mint.readiness);
  const accounts = (readiness?.mode === 'app' ? readiness.accounts : []).filter(
    ({ accountUuid }) => !renewed || accountUuid === renewed.accountUuid,
  );

  if (mint.stage === 'connected')
    return (
      <KitText as="p" role="status" className="tamb-native__address">
        <Icon name="check-circle" size="sm" color="green" aria-hidden />
        {say(text.connectedNow)}
      </KitText>
    );
  return (
    <div className="tamb-native">
      <KitText as="p" color="secondary">
        {say(text.serviceAccount)}
      </KitText>
      {accounts.map((account) => (
        <div key={account.accountUuid} className="tamb-native__form">
          <KitText dir="auto">{account.accountEmail || account.accountUrl}</KitText>
          <Button
            disabled={mint.isMinting}
            onClick={() => connecting.dispatch({ ...account, vaultName: renewed?.vaultName ?? VAULT_NAME })}
          >
            {say(text.thisComputer)}
          </Button>
        </div>
      ))}
      <form
        className="tamb-native__form"
        onSubmit={(event) => {
          event.preventDefault();
          if (token.trim() !== '' && !mint.isMinting)
            connecting.dispatch({ serviceAccountToken: token.trim() });
        }}
      >
        <KitSecretInput
          aria-label={say(text.token)}
          aria-describedby={hintId}
          placeholder={say(text.token)}
          readOnly={mint.isMinting}
          secret={token}
          onSecretChange={setToken}
        />
        <Button
          type="submit"
          variant="primary"
          disabled={token.trim() === ''}
          isPending={mint.stage === 'checking'}
          pendingLabel={say(text.checking)}
        >
          {say(connectionId ? text.renew : text.connect)}
        </Button>
      </form>
      {connecting.failure === null ? (
        <KitText as="p" id={hintId} level="label" color="tertiary">
          {say(text.tokenHint)}
        </KitText>
      ) : (
        <KitText as="p" id={hintId} role="alert" color="red">
          {refusalTextOf(connecting.failure) ?? say(sharedText.actionFailed)}
        </KitText>
      )}
    </div>
  );
}
