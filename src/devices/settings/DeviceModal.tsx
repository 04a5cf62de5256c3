import { type ReactNode, useEffect, useRef } from 'react';
import { Modal } from '#ui-kit/index.ts';

type Props = {
  open: boolean;
  title: string;
  /** With each new one the focus goes to its first control. */
  step: string;
  onClose: () => void;
  onBack?: () => void;
  children: ReactNode;
};

/** The window that connects a device; each of its steps brings its own buttons. */
export const DeviceModal = ({ open, title, step, onClose, onBack, children }: Props) => (
  <Modal
    open={open}
    title={title}
    onClose={onClose}
    onBack={onBack}
    options={{ closable: true, actionButton: onBack ? undefined : null, footer: null }}
  >
    <Step key={step}>{children}</Step>
  </Modal>
);

function Step({ children }: { children: ReactNode }) {
  const content = useRef<HTMLDivElement>(null);
  useEffect(() => content.current?.querySelector<HTMLElement>('select, button, tr[tabindex]')?.focus(), []);
  return <div ref={content}>{children}</div>;
}
