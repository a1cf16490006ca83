import { useId, useState } from 'react';
import type { McpServerSummary } from '../../../contracts/host/connectors.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { useTypedForm } from '../../client/answers/useTypedForm.ts';
import { useToastOnceClosed } from '../../client/notices/useToastOnceClosed.ts';
import { useClient } from '../../client/useClient.tsx';
import { ExpandableText } from '../../platform/app-kit/text/ExpandableText.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { placeCaretAtEnd } from '../../platform/behaviours/placeCaretAtEnd.ts';
import { isComposingKey } from '../../platform/input/composingKey.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';

/** What Bots are to heed whenever they use the connector, in the user's own words. */
export function ServerInstructions({ server }: { server: McpServerSummary }) {
  const say = useTranslate();
  const [step, setStep] = useState<'read' | 'edit' | 'edited'>('read');
  const instructions = server.customInstructions?.trim();
  return (
    <div className="tamb-settings-section__card">
      {step === 'edit' ? (
        <InstructionsEditor server={server} onClose={() => setStep('edited')} />
      ) : (
        <SettingLine
          label={
            instructions && (
              <ExpandableText dir="auto" color="primary">
                {instructions}
              </ExpandableText>
            )
          }
          description={!instructions && say(text.noInstructions)}
        >
          <Button
            size="sm"
            aria-label={say(instructions ? text.editInstructions : text.addInstructions)}
            autoFocus={step === 'edited'}
            onClick={() => setStep('edit')}
          >
            {say(instructions ? text.edit : text.add)}
          </Button>
        </SettingLine>
      )}
    </div>
  );
}

function InstructionsEditor({ server, onClose }: { server: McpServerSummary; onClose(): void }) {
  const say = useTranslate();
  const hintId = useId();
  const { mcp } = useClient();
  const toastOnceClosed = useToastOnceClosed();
  const [instructions, setInstructions, forget] = useTypedForm(
    `connector-instructions:${server.id}`,
    server.customInstructions ?? '',
  );
  const saving = useAction(async () => {
    try {
      await mcp.setCustomInstructions({ serverId: server.id, instructions: instructions.trim() });
    } catch (error) {
      toastOnceClosed(say(text.saveFailed), server.name);
      throw error;
    }
    forget();
    onClose();
  });
  return (
    <form
      className="tamb-plugins-detail__instructions"
      onSubmit={(event) => {
        event.preventDefault();
        void saving.attempt();
      }}
      onKeyDown={(event) => {
        if (event.key !== 'Escape' || isComposingKey(event.nativeEvent)) return;
        // Only the next Escape leaves the page. What was typed is there again when the editor opens.
        event.stopPropagation();
        if (!saving.isPending) onClose();
      }}
    >
      <textarea
        ref={placeCaretAtEnd}
        autoFocus
        className="tamb-kit-input"
        dir="auto"
        aria-label={say(text.instructionsOf, { name: server.name })}
        aria-describedby={hintId}
        value={instructions}
        readOnly={saving.isPending}
        onChange={({ target }) => setInstructions(target.value)}
      />
      <KitText
        as="p"
        id={hintId}
        level="label"
        {...(saving.failure === null ? { color: 'tertiary' } : { color: 'red', role: 'alert' })}
      >
        {say(saving.failure === null ? text.instructionsHint : text.saveFailed)}
      </KitText>
      <div>
        <Button type="submit" size="sm" variant="primary" isPending={saving.isPending}>
          {say(text.save)}
        </Button>
        <Button
          size="sm"
          variant="ghost"
          disabled={saving.isPending}
          onClick={() => {
            forget();
            onClose();
          }}
        >
          {say(text.cancel)}
        </Button>
      </div>
    </form>
  );
}
