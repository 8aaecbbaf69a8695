/*
 * Answers the contract calls of the waste-oil mall from one list per world that both trading sides
 * share. Each contract stores its counterparts keyed by the viewing unit's id, so the same record
 * shows each side the other one. Creating adds to that list and deleting removes from it, both
 * after a role check; the list call filters first and pages last.
 */
import type { WasteOilContract } from '../../src/http/groups/wasteOil'
import { findFile } from '../files'
import { bodyOf, ensureFound, refuse, text, texts, type HandlersFor, type Call } from '../core'
import { timestamp } from '../sample'
import { asOptions, otherEnterprises, partners } from '../waste-oil/devices'
import { matchesTimeFilters, page } from '../waste-oil/lists'
import { contracts } from '../waste-oil/orders'
import { isRecycler, requireRole, producer, recycler, rolesOf } from '../waste-oil/roles'

const otherSide = (call: Call) => (isRecycler(call) ? producer : recycler)
/**
 * The key is the viewer and the value its counterpart: in { A: B, B: A }, unit A finds B. A unit
 * without a key is no party to the contract.
 */
const ownContracts = ({ world, unit }: Call) => contracts(world).filter(({ partners }) => unit.id in partners)

export default {
  'GET /v2/digital/mall/wasteoil/contract/getContractList': (call) => {
    const { vagueSearch = '' } = call.fields
    const rows = ownContracts(call)
      .map(({ partners, ...contract }): WasteOilContract => {
        // The search below matches this counterpart's name, so the row must be built before
        // filtering.
        const { name: enterpriseName, logo: enterpriseLogo } = partners[call.unit.id]!
        return { ...contract, enterpriseName, enterpriseLogo }
      })
      .filter((it) => `${it.code} ${it.enterpriseName}`.includes(vagueSearch) && matchesTimeFilters(it.gmtCreate, call.fields))
    return page(rows, call.fields)
  },
  'GET /v2/digital/mall/wasteoil/contract/checkIsCanAddContract': (call) => {
    if (call.fields.optionalEnterprise === otherEnterprises[2]!.id) refuse('与该企业的合同尚未到期')
    return rolesOf(call).some((role) => ['管理员', '合同管理员'].includes(role))
  },
  'GET /v2/digital/mall/wasteoil/contract/getOptionalEnterprise': (call) =>
    asOptions(partners(call.world, otherSide(call)), call.fields.vagueSearch),
  'POST /v2/digital/mall/wasteoil/contract/createContract': (call) => {
    requireRole(call, undefined, '管理员', '合同管理员')
    const { code, enterpriseId, marks, attachment, imgList } = bodyOf(call)
    if (!text(code)) refuse('请输入合同编号')
    if (contracts(call.world).some((it) => it.code === text(code))) refuse('合同编号已存在')
    const [self] = partners(call.world, call.unit.id)
    const partner = ensureFound(
      partners(call.world, otherSide(call)).find(({ id }) => id === enterpriseId),
      '请选择合同企业',
    )
    const file = findFile(call.world, text(attachment))
    // The new contract goes first, and both keys are written crosswise so that either side can
    // list and delete it.
    contracts(call.world).unshift({
      id: call.world.newId('ct'),
      code: text(code),
      partners: { [call.unit.id]: partner, [partner.id]: self },
      marks: text(marks),
      imgList: texts(imgList),
      gmtCreate: timestamp(),
      ...(file && { attachment: file.id, attachmentName: file.name, attachmentSize: file.bytes.length }),
    })
    return {}
  },
  'POST /v2/digital/mall/wasteoil/contract/deleteContract/{0}': (call) => {
    requireRole(call, undefined, '管理员', '合同管理员')
    const all = contracts(call.world)
    // The index counts the whole shared list, since splice needs it; someone else's contract is
    // reported as already deleted.
    const at = all.findIndex(({ id, partners }) => id === call.path[0] && call.unit.id in partners)
    if (at < 0) refuse('合同已删除')
    // Index 18 can still be deleted and 19 cannot, and each new contract pushes the older ones one
    // place down.
    if (at > 18) refuse('执行中的合同不能删除')
    all.splice(at, 1)
    return {}
  },
} satisfies HandlersFor<'wasteOil'>
