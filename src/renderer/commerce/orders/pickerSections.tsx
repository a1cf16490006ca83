import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { KitMenu } from '../../platform/app-kit/floating/KitMenu.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { paymentTextOf, PaymentDisplay } from '../payments/PaymentMethodItem.tsx';
import { text } from './messages.ts';
import type { ContactChoice, PaymentChoice } from './useOrderChoices.ts';

interface ContactsSectionProps {
  contacts: readonly ContactChoice[];
  /** Null while the user has to choose again. */
  selectedContactId: string | null;
  onSelectContact(id: string): void;
  onNewContact(): void;
  onManageContacts?: (() => void) | undefined;
}

export function ContactsSection({
  contacts,
  selectedContactId,
  onSelectContact,
  onNewContact,
  onManageContacts,
}: ContactsSectionProps) {
  const say = useTranslate();
  return (
    <>
      <KitMenu.Section>
        <KitMenu.RadioGroup value={selectedContactId} onValueChange={onSelectContact}>
          {contacts.map(({ id, shipTo }) => (
            <KitMenu.RadioItem key={id} value={id} description={shipTo?.address} closeOnSelect>
              {shipTo?.name ?? say(text.noShipping)}
            </KitMenu.RadioItem>
          ))}
        </KitMenu.RadioGroup>
      </KitMenu.Section>
      <ManageSection
        newLabel={say(text.newContact)}
        manageLabel={say(text.manageContacts)}
        onNew={onNewContact}
        onManage={onManageContacts}
      />
    </>
  );
}

interface PaymentSectionProps {
  options: readonly PaymentChoice[];
  /** Null while the user has to choose again. */
  selectedOptionId: string | null;
  onSelectOption(id: string): void;
  onNewPayment(): void;
  onManagePayments?: (() => void) | undefined;
}

export function PaymentSection({
  options,
  selectedOptionId,
  onSelectOption,
  onNewPayment,
  onManagePayments,
}: PaymentSectionProps) {
  const say = useTranslate();
  return (
    <>
      <KitMenu.Section>
        <KitMenu.RadioGroup value={selectedOptionId} onValueChange={onSelectOption}>
          {options.map((option) => (
            <KitMenu.RadioItem
              key={option.id}
              value={option.id}
              label={paymentTextOf(option, say)}
              closeOnSelect
            >
              <PaymentDisplay {...option} />
            </KitMenu.RadioItem>
          ))}
        </KitMenu.RadioGroup>
      </KitMenu.Section>
      <ManageSection
        newLabel={say(text.newCard)}
        manageLabel={say(text.manageCards)}
        onNew={onNewPayment}
        onManage={onManagePayments}
      />
    </>
  );
}

function ManageSection(props: {
  newLabel: string;
  manageLabel: string;
  onNew(): void;
  onManage?: (() => void) | undefined;
}) {
  const { newLabel, manageLabel, onNew, onManage } = props;
  return (
    <KitMenu.Section>
      <KitMenu.Item leading={<Icon name="plus" />} onSelect={onNew}>
        {newLabel}
      </KitMenu.Item>
      {onManage && (
        <KitMenu.Item leading={<Icon name="pencil-square" />} onSelect={onManage}>
          {manageLabel}
        </KitMenu.Item>
      )}
    </KitMenu.Section>
  );
}
