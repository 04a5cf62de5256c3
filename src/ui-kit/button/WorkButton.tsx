import { useState } from 'react';
import { Button, type ButtonProps } from './Button.tsx';

type Props = Omit<ButtonProps, 'onClick' | 'loading'> & { onClick: () => Promise<unknown> };

/** Shows that its work is on the way, and begins no second one before that has ended. */
export function WorkButton({ onClick, ...props }: Props) {
  const [isWorking, setWorking] = useState(false);
  async function work() {
    setWorking(true);
    try {
      await onClick();
    } finally {
      setWorking(false);
    }
  }
  return <Button {...props} loading={isWorking} onClick={() => void work()} />;
}
