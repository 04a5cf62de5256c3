/*
 * Shows a spinner during a search and leaves it by itself when the model's stores report settings
 * or an error.
 */
import type { Store } from 'effector';
import { useUnit } from 'effector-react';
import { useEffect } from 'react';
import { Flex, Text } from '#ui-kit/index.ts';
import { Spinner } from '#ui-kit/legacy/components/Preloader.tsx';

/**
 * Settings are only tested for presence, so models of different devices fit.
 */
type Model = {
  $settings: Store<object | null>;
  $error: Store<Error | null>;
  setModalOpen(isOpen: boolean): unknown;
  resetStep(): unknown;
  setNextStep(step: 'CONNECT'): unknown;
};

/** Waits for the device: found, it closes the window; an error leads back to the port. */
export function Searching({ message, model }: { message: string; model: Model }) {
  const { $settings, $error, setModalOpen, resetStep, setNextStep } = model;
  const [settings, error] = useUnit([$settings, $error]);
  // Runs on mount too, so settings that are already there close the window at once.
  useEffect(() => {
    if (!settings) return;
    setModalOpen(false);
    resetStep();
  }, [settings, setModalOpen, resetStep]);
  // The error stays in its store; only the step changes here.
  useEffect(() => {
    if (error) setNextStep('CONNECT');
  }, [error, setNextStep]);
  return (
    <Flex direction="column" gap={16} alignItems="center" role="status">
      <Spinner />
      <Text variant="body-s">{message}</Text>
    </Flex>
  );
}
