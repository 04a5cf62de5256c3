/*
 * Draws a login form whose texts, error and loading flag all belong to its owner. Typing goes out
 * through onUsername and onPassword, and a submission ends in onSubmit without arguments, as the
 * owner already has both texts. While loading is set, the fields and the cancel button are
 * disabled.
 */
import type { FormEvent } from 'react';
import { Button, Input } from '#ui-kit/index.ts';
import styles from './HistoryDialog.module.css';

type Props = {
  labels: { username: string; password: string; submit: string; cancel: string };
  username: string;
  password: string;
  onUsername: (text: string) => void;
  onPassword: (text: string) => void;
  /**
   * An empty string shows no message here, unlike in HistoryField.
   */
  error?: string;
  loading?: boolean;
  onSubmit: () => void;
  onAbort: () => void;
};

export function HistoryLogin(props: Props) {
  const { labels, username, password, onUsername, onPassword, error, loading, onSubmit, onAbort } = props;
  const submit = (event: FormEvent) => {
    // Otherwise the browser would send the form itself and load a new page.
    event.preventDefault();
    // The form checks the flag itself, so a submission that arrives during loading starts no
    // second login.
    if (!loading) onSubmit();
  };
  return (
    <form id="loginModal" data-test="login-form" className={styles.login} onSubmit={submit}>
      <Input
        name="userName"
        ariaLabel={labels.username}
        placeholder={labels.username}
        autoComplete="username"
        dataTestId="login-input"
        disabled={loading}
        value={username}
        onChange={onUsername}
      />
      <Input
        type="password"
        name="password"
        ariaLabel={labels.password}
        placeholder={labels.password}
        autoComplete="current-password"
        dataTestId="password-input"
        disabled={loading}
        value={password}
        onChange={onPassword}
      />
      {error && (
        <span role="alert" data-test="error-message" className={styles.error}>
          {error}
        </span>
      )}
      <Button type="submit" size="medium" testId="btn-submit" loading={loading}>
        {labels.submit}
      </Button>
      <Button view="secondary" size="medium" testId="btn-cancel" disabled={loading} onClick={onAbort}>
        {labels.cancel}
      </Button>
    </form>
  );
}
