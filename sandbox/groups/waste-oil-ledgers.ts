/*
 * Answers ledger requests from the lists kept in the world: getList leaves the entries out, and
 * getLedgerDetail pages the entries of one ledger or, without a ledger id, of one drum.
 */
import { ensureFound, type HandlersFor } from '../core'
import { drums } from '../waste-oil/devices'
import { matchesTimeFilters, page } from '../waste-oil/lists'
import { ledgers } from '../waste-oil/orders'

export default {
  'GET /v2/digital/mall/wasteoil/ledger/getList': ({ world, fields }) => {
    const { vagueSearch = '' } = fields
    const rows = ledgers(world).filter(
      (it) => `${it.hazardousWasteCode} ${it.hazardousWasteName}`.includes(vagueSearch) && matchesTimeFilters(it.gmtModified, fields),
    )
    return page(
      rows.map(({ entries: _, ...ledger }) => ledger),
      fields,
    )
  },
  'GET /v2/digital/mall/wasteoil/ledger/getLedgerDetail': ({ world, fields }) => {
    const { ledgerStatisticsId, qrCodeId } = fields
    const all = ledgers(world)
    if (ledgerStatisticsId) {
      const { entries } = ensureFound(
        all.find(({ id }) => id === ledgerStatisticsId),
        '台账不存在',
      )
      return page(entries, fields)
    }
    // The first test keeps a drum without a code from matching a request without qrCodeId, as
    // undefined equals undefined.
    const drum = drums(world).find(({ qrCode }) => qrCode && qrCode === qrCodeId)
    if (!drum) return page([], fields)
    const collected = all[0]!.entries.filter(({ deviceId }) => deviceId === drum.code)
    // Copies carry this drum's code, so the ledger's own entries stay unchanged.
    return page([...collected, ...all[3]!.entries.map((entry) => ({ ...entry, deviceId: drum.code }))], fields)
  },
} satisfies HandlersFor<'wasteOil'>
