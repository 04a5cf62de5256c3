/*
 * Lays out a label, a field drawn by the caller and one line of text below it, where an error
 * takes the place of the description. `name` doubles as the field's id, which ties the label to
 * it, so it has to be unique on the page.
 */
import { clsx } from 'clsx';
import { type ReactNode, useMemo } from 'react';
import { Flex } from '../flex/index.ts';
import { Text } from '../text/index.ts';
import styles from './InputGroup.module.css';

type InputGroupField = {
  id: string;
  name: string;
  required?: boolean;
  isError: boolean;
  ariaLabel?: string;
};

type Props = {
  name: string;
  label?: ReactNode;
  required?: boolean;
  description?: ReactNode;
  errorText?: ReactNode;
  ariaLabel?: string;
  className?: string;
  /** Draws the field; called again only when what it gets, or the function itself, changes. */
  InputComponent: (field: InputGroupField) => ReactNode;
};

export function InputGroup(props: Props) {
  const { name, label, required, description, errorText, ariaLabel, className, InputComponent } = props;
  const isError = Boolean(errorText);
  // Called as a plain function inside `useMemo`, so it must not use hooks itself. Only the flag is
  // passed on: going from one error text to another does not redraw the field, whereas a function
  // written inline by the caller redraws it on each render.
  const input = useMemo(
    () => InputComponent({ id: name, name, required, isError, ariaLabel }),
    [InputComponent, name, required, isError, ariaLabel],
  );
  return (
    <Flex direction="column" gap={4} role="group" className={clsx(styles.group, className)}>
      {label && (
        <Text as="label" htmlFor={name} variant="body-s" className={clsx(required && styles.required)}>
          {label}
        </Text>
      )}
      <Flex direction="column" gap={4}>
        <div>{input}</div>
        {description && !errorText && (
          <Text variant="caption-s" className={styles.description} aria-label={ariaLabel && `${ariaLabel} - Описание`}>
            {description}
          </Text>
        )}
        {errorText && (
          <Text
            variant="caption-s"
            role="status"
            className={styles.error}
            aria-label={ariaLabel && `${ariaLabel} - Ошибка`}
          >
            {errorText}
          </Text>
        )}
      </Flex>
    </Flex>
  );
}
