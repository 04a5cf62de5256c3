/*
 * Shows the sign-in page and gives its form the values and handlers of the effector model.
 * `useLoginForm` is shared with the repeated sign-in, so both forms work on the same stores and
 * empty them when they leave the page. What is typed goes to the model and returns through the
 * stores as props; the submit event goes to `model.login`, which checks the fields before it sends
 * them.
 */
import { useUnit } from 'effector-react';
import { useEffect } from 'react';
import { Icons } from '#ui-kit/icons/Icons.tsx';
import { Icon, Link, Notification, Text } from '#ui-kit/index.ts';
import { CardPage } from '#ui-kit/widgets/frames/index.ts';
import { errorText } from './error-text.ts';
import styles from './Login.module.css';
import { LoginModalForm } from './LoginModalForm.tsx';
import * as model from './model.ts';
import { loginTxt } from './texts.ts';

/** The fields of the form, bound to the model. */
export function useLoginForm() {
  const [username, password, loading, error] = useUnit([
    model.$username,
    model.$password,
    model.$loading,
    model.$error,
  ]);
  // The input events also drop an empty-field error, which the plain `changeUsername` and
  // `changePassword` leave alone.
  const [changeUsername, changePassword, reset] = useUnit([
    model.changeUsernameInput,
    model.changePasswordInput,
    model.unmount,
  ]);
  // The effect does nothing but return `reset` as its cleanup. The stores outlive the component,
  // so without it a typed password would still be there when the form is opened again.
  useEffect(() => reset, [reset]);
  return {
    username,
    password,
    loading,
    error: errorText(error),
    // A field other than `password` counts as the user name; the form calls that one `userName`.
    onChange: (field: string, text: string) => (field === 'password' ? changePassword : changeUsername)(text),
  };
}

type Props = { sample?: model.Credentials; notice?: string; onRegister?: () => void };

/** The sign-in page. `sample` fills the form in; `notice` tells why the service may not be the right one. */
export function Login({ sample, notice = '', onRegister }: Props) {
  const form = useLoginForm();
  const [onSubmit, changeUsername, changePassword, reset] = useUnit([
    model.login,
    model.changeUsername,
    model.changePassword,
    model.unmount,
  ]);
  // Runs again whenever `sample` is another object, even with equal contents, and then overwrites
  // what was typed. A caller should keep one object between renders.
  useEffect(() => {
    if (!sample) return;
    changeUsername(sample.username);
    changePassword(sample.password);
  }, [sample, changeUsername, changePassword]);
  return (
    <CardPage className={styles.card}>
      <Icon data={Icons.LoginLogo} size={64} className={styles.logo} />
      <Text variant="header1">{loginTxt('login.title')}</Text>
      {notice !== '' && (
        <div role="note" className={styles.notice}>
          <Notification type="warning">{notice}</Notification>
        </div>
      )}
      <LoginModalForm {...form} onSubmit={onSubmit} onAbort={reset} />
      {onRegister && (
        <Text variant="body-s" align="center">
          {loginTxt('login.new-shop')} <Link onClick={onRegister}>{loginTxt('login.register')}</Link>
        </Text>
      )}
    </CardPage>
  );
}
