import '#styles/core/tools.css';
import { html } from 'lit';
import { button } from '#core/view/controls/commands';
import { checkboxInput, textInput } from '#core/view/controls/inputs';
import { page } from '#core/view/pages/page';
import { passwordForm as form, passwordState } from '#forms/tools/password/passwordForm';

const field = (id: 'passwordOld' | 'passwordNew' | 'passwordConfirm', label: string) =>
  textInput({
    id,
    label,
    value: passwordState[id],
    type: passwordState.isShown ? 'text' : 'password',
    onChange: (text) => Object.assign(passwordState, { [id]: text }),
  });

export default page(
  form,
  { title: 'Change Password', forceTitle: true },
  () => html`
    <form class="card toolsForm" autocapitalize="off" autocorrect="off" spellcheck="false">
      ${field('passwordOld', 'Old Password:')}
      ${field('passwordNew', 'New Password:')}
      ${field('passwordConfirm', 'Confirm New Password:')}
      ${checkboxInput({ id: 'loginShow', label: 'Show password', value: passwordState.isShown, onChange: form.showPassword })}
      ${button({ text: 'Change Password', icon: 'locked', primary: true, run: form.set }, 'wide')}
    </form>`,
);
