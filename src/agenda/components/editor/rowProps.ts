import type { ChangeEventForm, EventForm } from '../../rules/eventForm';

/** What each row gets. It knows nothing of the other rows. */
export interface EventRowProps {
  form: EventForm;
  change: ChangeEventForm;
  isReadOnly: boolean;
  /** Somebody is about to change something, maybe out of reading. False: they may not. */
  onEdit: () => boolean;
}
