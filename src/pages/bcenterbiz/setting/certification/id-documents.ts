/*
 * Holds the photos and form values of an identity check in one reactive object per account, so a
 * caller that returns continues with the same object. The text recognised on a photo goes through
 * `parseFront` or `parseBack` into both `form` and `recognised`, and `forgetIdDocuments` ends the
 * object's life in the map.
 */
import { reactive } from 'vue'
import { documentPhoto, type DocumentPhoto } from '@/components/document-photo/photo'
import { toast } from '@/shell/notices'
import type { Store } from '@/store'
import { spaceAddress } from '@/utils/space'
import { encryNumber } from '@/utils/utils'
import { emptyForm, isInWords, parseBack, parseFront, type PersonForm } from './person-form'

interface Caller {
  $d: HelperObject
  $store: Store
}

export interface IdDocuments {
  form: PersonForm
  /** The values that the server has recognised on the photos. */
  recognised: Partial<PersonForm>
  front: DocumentPhoto
  back: DocumentPhoto
}

/** By account. Kept after the page has closed, but only in memory, never on the device. */
const documentsByAccount = new Map<string | undefined, IdDocuments>()

export function idDocumentsOf(caller: Caller): IdDocuments {
  const { accountId } = caller.$store.vUserInfo
  // The `$d` and `$store` of the caller that creates the object stay in use; later callers with
  // the same account don't replace them.
  const documents = documentsByAccount.get(accountId) ?? createIdDocuments(caller)
  documentsByAccount.set(accountId, documents)
  return documents
}

export const forgetIdDocuments = ({ $store }: Caller): unknown => documentsByAccount.delete($store.vUserInfo.accountId)

function createIdDocuments({ $d, $store }: Caller): IdDocuments {
  // `documents` is declared further down, so this can run only after it has been assigned. Empty
  // strings are copied too: an unreadable date clears the field.
  const fill = (values: Partial<PersonForm>) => {
    Object.assign(documents.form, values)
    Object.assign(documents.recognised, values)
  }
  const card = {
    $d,
    ocrType: '身份证' as const,
    action: () => spaceAddress($store.vCurrentUnit.uniqueCode),
  }
  const documents: IdDocuments = reactive({
    form: emptyForm(),
    recognised: {},
    front: documentPhoto({
      ...card,
      line: ({ name, num }) => [name, num && encryNumber(num, 2)].filter(Boolean).join(' '),
      take: (text) => fill(parseFront(text)),
    }),
    back: documentPhoto({
      ...card,
      side: false,
      line(text) {
        const { licenseEndTime, licensePubOrg, licenseStartTime } = parseBack(text)
        // With '长期' the parsed end date is empty, so the line shows the authority instead.
        return licenseEndTime ? `有效期至 ${licenseEndTime}` : licensePubOrg || licenseStartTime
      },
      take(text) {
        fill(parseBack(text))
        if (isInWords(text.endDate)) toast("系统无法识别截止日期，如果为'长期'，请手动选填2099年", 4000)
      },
    }),
  })
  return documents
}
