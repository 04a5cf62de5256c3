import { useUnit } from 'effector-react';
import { type FormEvent, useEffect, useState } from 'react';
import { Modal } from '#ui-kit/index.ts';
import { useLoginForm } from './Login.tsx';
import { LoginModalForm } from './LoginModalForm.tsx';
import * as model from './model.ts';
import { loginTxt } from './texts.ts';

type Props = {
  /** Why a new sign-in is needed; the form's own errors come before it. */
  authError?: string;
  onRelogin?: () => void;
  onReloginSuccess: () => void;
  onAbort: () => void;
};

/** Signs the same user in again. */
export function ReloginForm({ authError = '', onRelogin, onReloginSuccess, onAbort }: Props) {
  const form = useLoginForm();
  const [submit, changeUsername] = useUnit([model.relogin, model.changeUsername]);
  const [isFilled, setFilled] = useState(false);
  useEffect(() => {
    changeUsername(localStorage.getItem(model.CURRENT_USER) ?? '');
    setFilled(true);
  }, [changeUsername]);
  useEffect(() => model.reloginFx.done.watch(onReloginSuccess), [onReloginSuccess]);
  if (!isFilled) return null;
  return (
    <LoginModalForm
      {...form}
      error={form.error || authError}
      onSubmit={(event: FormEvent) => {
        submit(event);
        onRelogin?.();
      }}
      onAbort={onAbort}
    />
  );
}

/** The same in a window of its own, over the page that he works on. */
export function Relogin(props: Props) {
  const isLoading = useUnit(model.$loading);
  return (
    <Modal
      open
      title={loginTxt('login.relogin-title')}
      onClose={props.onAbort}
      options={{ autoFocusable: true, actionButton: null, footer: null, closable: !isLoading }}
    >
      <ReloginForm {...props} />
    </Modal>
  );
}
