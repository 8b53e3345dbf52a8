import type { FormProps } from './formProps';

/** Password managers look for a form, and for one only. */
export function Form({ label, onSubmit, children }: FormProps) {
  return (
    <form
      aria-label={label}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
      style={{ display: 'flex', flexDirection: 'column', gap: 12, width: '100%' }}
    >
      {children}
    </form>
  );
}
