import { TextInput } from 'react-native';
import { FormLabel, FormSection } from '@/forms/components/formRows';
import { NorimRichText } from '@/kit/components/NorimRichText';
import { font, type, useTheme } from '@/kit/components/theme';
import { Ntrans } from '@/translations/Ntrans';
import type { EventRowProps } from './rowProps';

export function LocationRow({ form, change, isReadOnly }: EventRowProps) {
  const { ink, inkSoft, accent } = useTheme();
  const t = Ntrans.getAll();
  const look = [type('item'), font(), { flex: 1, minWidth: 0, color: ink, textAlign: 'right' as const }];
  return (
    <FormSection>
      <FormLabel text={Ntrans.getT(t.location)} style={{ flexShrink: 0 }} />
      {isReadOnly ? (
        <NorimRichText text={form.location} textStyle={look} />
      ) : (
        <TextInput
          aria-label={Ntrans.getT(t.location)}
          value={form.location}
          onChangeText={(location) => change({ location })}
          placeholder={Ntrans.getT(t.add_location)}
          placeholderTextColor={inkSoft}
          selectionColor={accent}
          maxLength={500}
          style={[look, { minHeight: 40, padding: 0 }]}
        />
      )}
    </FormSection>
  );
}
