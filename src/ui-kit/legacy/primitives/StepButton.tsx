/*
 * Adds size and alignment classes to the shared `Button`; both props are taken out here and don't
 * reach it.
 */
import { clsx } from 'clsx';
import { Button, type ButtonProps } from '../../button/index.ts';
import styles from './StepButton.module.css';

type Props = Omit<ButtonProps, 'size'> & { size?: 'small' | 'big'; align?: 'left' | 'center' | 'right' };

export function StepButton({ size = 'small', align = 'center', className, ...button }: Props) {
  return <Button {...button} className={clsx(className, styles.button, styles[size], styles[align])} />;
}
