/*
 * Draws its children until one of them throws while rendering, then an alert with a restart button
 * in their place. React first asks getDerivedStateFromError for the state that switches the
 * output, then calls componentDidCatch, which reports the failure and logs it.
 */
import { Component, type ErrorInfo, type ReactNode } from 'react';
import { logger } from '#shared/logger/logger.ts';
import { errorReportService } from '#shared/page/error-report.ts';
import { restart } from '#shared/run/registry.ts';
import { Button } from '../button/index.ts';
import { Flex } from '../flex/index.ts';
import { pictures } from '../images/pictures.ts';
import { Text } from '../text/index.ts';
import { errorBoundaryTxt } from './texts.ts';

type Props = { children: ReactNode };
type State = { error?: { thrown: unknown } };

/** Keeps a failure of its content from emptying the whole window. Only a restart ends it. */
export class ErrorBoundary extends Component<Props, State> {
  override state: State = {};

  static getDerivedStateFromError(thrown: unknown): State {
    // The thrown value is wrapped because anything can be thrown, even undefined or null; the
    // wrapper is still truthy, so render sees the failure.
    return { error: { thrown } };
  }

  override componentDidCatch(failure: unknown, { componentStack }: ErrorInfo) {
    errorReportService.captureException(failure);
    // Puts the stack on one line: a line break and four spaces before "at Broken" shrink to a
    // single space.
    const stack = (componentStack ?? '').replace(/\n|\s{3}/g, '');
    const text = failure instanceof Error ? failure.message : String(failure);
    logger.log({
      logger: 'REACT-TSX',
      moment: Date.now(),
      level: 'error',
      message: `${text}   Component stack: ${stack}`,
    });
  }

  override render() {
    // Nothing here clears the error, so new children aren't drawn either.
    if (!this.state.error) return this.props.children;
    return (
      <Flex role="alert" direction="column" alignItems="center" justifyContent="center" gap={24} p={40}>
        <img src={pictures['payment-modal-alert-error.svg']} alt={errorBoundaryTxt('error-boundary.alert-image-alt')} />
        <Text variant="header3" align="center">
          {errorBoundaryTxt('error-boundary.error-message')}
        </Text>
        <Button size="medium" autoFocus onClick={() => restart()}>
          {errorBoundaryTxt('error-boundary.restart-cash-register-button')}
        </Button>
      </Flex>
    );
  }
}
