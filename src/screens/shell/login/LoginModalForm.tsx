/*
 * Draws the user name and password fields with their error and buttons, and decides where the
 * focus goes. It keeps no text itself: values come in as props and each change goes out through
 * `onChange`, so the first sign-in and the repeated one can both use it. Focus moves when the form
 * appears and whenever a failure comes to be shown, each time to the field that needs typing.
 */
import { type FormEvent, type KeyboardEvent, useEffect, useRef } from 'react';
import { Button, Flex, Input, Notification, Text } from '#ui-kit/index.ts';
import styles from './Login.module.css';
import { loginTxt } from './texts.ts';

/**
 * These names go out with each change, and `useLoginForm` tells the password from the rest by
 * them.
 */
type Field = 'userName' | 'password';

type Props = {
  loading: boolean;
  username: string;
  password: string;
  /** The empty text when there is nothing to tell. */
  error: string;
  onChange: (field: Field, text: string) => void;
  /**
   * Gets the raw event: whoever handles it must prevent the browser's own submit, as the model
   * does.
   */
  onSubmit: (event: FormEvent) => void;
  onAbort: () => void;
  onKeyDown?: (event: KeyboardEvent) => void;
};

export function LoginModalForm(props: Props) {
  const { loading, username, password, error, onChange, onSubmit, onAbort, onKeyDown } = props;
  const nameInput = useRef<HTMLInputElement>(null);
  const passwordInput = useRef<HTMLInputElement>(null);
  // An error counts only once sending is over, since the fields are disabled until then and can't
  // take the focus. Sending also makes this false for a while, so a second refusal in the same
  // words moves the focus again.
  const isRefused = !loading && error !== '';
  // Goes to the user name while it is empty, otherwise to the password. Selecting the text lets
  // the next key replace it: after `old` is refused, typing `new` gives `new` and not `oldnew`.
  const focusNext = () => {
    const { current: input } = username === '' ? nameInput : passwordInput;
    input?.focus();
    input?.select();
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: typing must not move the focus
  useEffect(focusNext, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a refusal moves it, to what is typed anew
  useEffect(() => {
    // Runs when `isRefused` changes either way, but only the change to true moves the focus.
    // Submitting an empty form leads to the user name; with `demo` typed there, the next submit
    // leads to the password. It uses `focusNext` of the same render, and so the current user name.
    if (isRefused) focusNext();
  }, [isRefused]);
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: hears the keys of the fields inside
    <div id="loginModal" data-test="login-modal" onKeyDown={onKeyDown}>
      <form data-test="login-form" className={styles.form} onSubmit={onSubmit}>
        <Flex direction="column" gap={4} data-test="login">
          <Text as="label" htmlFor="userName" variant="body-s" dataTestId="login-label">
            {loginTxt('login-modal-form.login-label')}
          </Text>
          <Input
            ref={nameInput}
            id="userName"
            name="userName"
            inputSize="large"
            autoComplete="username"
            tabIndex={1}
            dataTestId="login-input"
            disabled={loading}
            value={username}
            onChange={(text) => onChange('userName', text)}
          />
        </Flex>
        <Flex direction="column" gap={4} data-test="password">
          <Text as="label" htmlFor="password" variant="body-s" dataTestId="password-label">
            {loginTxt('login-modal-form.password-label')}
          </Text>
          <Input
            ref={passwordInput}
            id="password"
            name="password"
            type="password"
            inputSize="large"
            autoComplete="current-password"
            tabIndex={2}
            dataTestId="password-input"
            disabled={loading}
            value={password}
            onChange={(text) => onChange('password', text)}
          />
          {error !== '' && (
            <div data-test="warning-text" role="alert" className={styles.error}>
              <Notification type="warning">
                <div data-test="error-text">
                  <span data-test="error-message">{error}</span>
                </div>
              </Notification>
            </div>
          )}
        </Flex>
        {/* The main one last, as in every window. */}
        <Flex gap={16} style={{ flexDirection: 'row-reverse' }}>
          <Button
            type="submit"
            size="medium"
            fullWidth
            testId="btn-submit"
            title="Enter"
            tabIndex={-1}
            loading={loading}
          >
            {loginTxt('login-modal-form.submit-button')}
          </Button>
          <Button
            view="secondary"
            size="medium"
            fullWidth
            testId="btn-cancel"
            tabIndex={-1}
            disabled={loading}
            onClick={onAbort}
          >
            {loginTxt('login-modal-form.cancel-button')}
          </Button>
        </Flex>
      </form>
    </div>
  );
}
