import { BegunAnew } from '@/kit/components/BegunAnew';
import { AddressProof } from './AddressProof';
import { OnlookersQuestion } from './OnlookersQuestion';

/** What people are asked about their account, on whatever screen they are. */
export const AccountQuestions = () => (
  <>
    <AddressProof />
    <BegunAnew>
      <OnlookersQuestion />
    </BegunAnew>
  </>
);
