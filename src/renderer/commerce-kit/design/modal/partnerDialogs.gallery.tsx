import { Select } from '@base-ui/react/select';
import { useRef, useState } from 'react';
import { Row, Rows } from '../../../platform/gallery/galleryRows.tsx';
import type { GallerySection } from '../../../platform/gallery/gallerySection.ts';
import { Button } from '../Button.tsx';
import { Callout } from '../controls/Callout.tsx';
import { SelectContent, SelectItem, SelectTrigger } from '../controls/Select.tsx';
import { TextInput } from '../controls/TextInput.tsx';
import { KitStage } from '../galleryStage.tsx';
import { CloseMdIcon } from '../icons/icons.ts';
import { Text } from '../Text.tsx';
import { ConfirmDialog } from './ConfirmDialog.tsx';
import { Modal } from './Modal.ts';
import { ModalCorner } from './ModalFooter.tsx';
import type { ModalSize } from './modalContext.ts';
import { usePanelParts } from './panelParts.ts';

const isAlone = new URLSearchParams(location.search).has('section');

const section: GallerySection = {
  group: 'Partner’s kit',
  title: 'Dialogs',
  Content: () => (
    <KitStage>
      <Rows>
        <Row label="dialog">
          <Modal defaultOpen={isAlone}>
            <Modal.Trigger render={<Button variant="primary" />}>Buy credits</Modal.Trigger>
            <Modal.Content>
              <BuySteps />
            </Modal.Content>
          </Modal>
          <LongDialog />
        </Row>
        <Row label="question">
          <ConfirmDialog
            title="Remove Meridian •••• 0127?"
            description="Removing this card does not change your subscriptions."
            confirmLabel="Remove"
            cancelLabel="Keep"
            confirmVariant="destructive"
            initialFocus="cancel"
            role="alertdialog"
          >
            Remove card
          </ConfirmDialog>
          <PendingDialog />
        </Row>
        <Row label="corner">
          <CornerDialog />
          <CornerDialog size="custom" />
        </Row>
      </Rows>
    </KitStage>
  ),
};
export default section;

function BuySteps() {
  const { Surface, Header, Title, Description, Body, Footer, swapStep } = usePanelParts();
  const [isSettingUp, setIsSettingUp] = useState(false);
  const [amount, setAmount] = useState('25');
  const title = useRef<HTMLHeadingElement>(null);
  const setUp = useRef<HTMLButtonElement>(null);
  if (isSettingUp)
    return (
      <Surface>
        <Header
          onBack={() =>
            swapStep(
              () => setIsSettingUp(false),
              () => setUp.current,
            )
          }
        >
          <Title ref={title} tabIndex={-1}>
            Automatic top-ups
          </Title>
          <Description>Add credits when your balance is low.</Description>
        </Header>
        <Footer>
          <Modal.FooterActions>
            <Button>Cancel</Button>
            <Button variant="primary">Save</Button>
          </Modal.FooterActions>
        </Footer>
      </Surface>
    );
  return (
    <Surface>
      <Header>
        <Title>Buy credits</Title>
      </Header>
      <Body>
        <TextInput
          aria-label="Amount"
          leading="$"
          value={amount}
          error={Number(amount) < 5}
          onChange={(event) => setAmount(event.target.value)}
        />
        <Select.Root items={methods} defaultValue="one">
          <SelectTrigger aria-label="Pay with" />
          <SelectContent>
            {methods.map(({ value, label }) => (
              <SelectItem key={value} value={value}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select.Root>
        <Button
          ref={setUp}
          onClick={() =>
            swapStep(
              () => setIsSettingUp(true),
              () => title.current,
            )
          }
        >
          Set up automatic top-ups
        </Button>
      </Body>
      <Footer>
        {Number(amount) < 5 && (
          <Callout tone="danger" variant="tint">
            Minimum top-up is $5
          </Callout>
        )}
        <Modal.FooterActions>
          <Button variant="primary" fullWidth>
            Checkout
          </Button>
        </Modal.FooterActions>
      </Footer>
    </Surface>
  );
}

const methods = [
  { value: 'one', label: 'Novapay •••• 4242' },
  { value: 'two', label: 'Meridian •••• 0127' },
];

const LongDialog = () => (
  <Modal size="lg">
    <Modal.Trigger render={<Button />}>Terms</Modal.Trigger>
    <Modal.Content backdropBlur>
      <Modal.Header titleAlign="center">
        <Modal.Title>Terms of credits</Modal.Title>
      </Modal.Header>
      <Modal.Body>
        {Array.from({ length: 24 }, (_, index) => (
          <Text key={index} as="p" color="secondary">
            {index + 1}. Credits are spent after your weekly limit, oldest first. They expire two years after
            the day on which they were bought.
          </Text>
        ))}
      </Modal.Body>
      <Modal.Footer>
        <Modal.FooterActions>
          <Modal.Close render={<Button />}>Not now</Modal.Close>
          <Modal.Close render={<Button variant="primary" />}>Agree</Modal.Close>
        </Modal.FooterActions>
      </Modal.Footer>
    </Modal.Content>
  </Modal>
);

/** A picture takes the place of the header, and the way out floats over it. */
const CornerDialog = ({ size = 'sm' }: { size?: ModalSize }) => (
  <Modal size={size} mobileSize="sm">
    <Modal.Trigger render={<Button />}>{size === 'custom' ? 'Picture alone' : 'News'}</Modal.Trigger>
    <Modal.Content aria-label="News">
      <Modal.Body>
        <ModalCorner>
          <Modal.Close render={<Button iconOnly />} aria-label="Close">
            <CloseMdIcon aria-hidden />
          </Modal.Close>
        </ModalCorner>
        <div style={{ minWidth: 300, height: 160, background: 'var(--zell-secondary)' }} />
        {size !== 'custom' && <Modal.Title>Credits for your whole team</Modal.Title>}
      </Modal.Body>
    </Modal.Content>
  </Modal>
);

/** Stays open while the payment is under way, whatever is pressed. */
function PendingDialog() {
  const [isOpen, setIsOpen] = useState(false);
  const [isPaying, setIsPaying] = useState(false);
  return (
    <Modal open={isOpen} onOpenChange={(next) => setIsOpen(next || isPaying)}>
      <Modal.Trigger render={<Button />}>Pay</Modal.Trigger>
      <Modal.Content>
        <Modal.Header hideClose={isPaying}>
          <Modal.Title>{isPaying ? 'Paying' : 'Pay $25'}</Modal.Title>
        </Modal.Header>
        <Modal.Footer>
          <Modal.FooterActions>
            {isPaying && <Button onClick={() => setIsPaying(false)}>The bank answers</Button>}
            <Button variant="primary" loading={isPaying} onClick={() => setIsPaying(true)}>
              Checkout
            </Button>
          </Modal.FooterActions>
        </Modal.Footer>
      </Modal.Content>
    </Modal>
  );
}
