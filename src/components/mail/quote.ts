import { asMarkup } from './texts'

/** The quoted mail, below an empty line for the reply. */
export function quoteMail(html = ''): string {
  // Parsed first, because surplus closing tags would end the quote.
  const mail = document.createElement('template')
  mail.innerHTML = asMarkup(html)
  return `<p><br></p><blockquote style="margin: 12px 0; padding-left: 12px; border-left: 3px solid #d5dbe1">${mail.innerHTML}</blockquote>`
}

/** A tap up to this many px from a text still hits it. */
const touchTolerance = 8

function hitsText({ target, clientX: x, clientY: y }: MouseEvent): boolean {
  const range = (target as Node).ownerDocument!.createRange()
  return [...(target as Node).childNodes].some((node) => {
    if (node.nodeType !== Node.TEXT_NODE) return false
    range.selectNode(node)
    const isNear = ({ left, right, top, bottom }: DOMRect) =>
      x > left - touchTolerance && x < right + touchTolerance && y > top - touchTolerance && y < bottom + touchTolerance
    return [...range.getClientRects()].some(isNear)
  })
}

/** Moves the cursor to the reply above the quote after a tap in the quote that hits no text. */
export function moveCaretToReply(event: MouseEvent): void {
  const { body } = (event.target as Node).ownerDocument!
  const quote = body.querySelector(':scope > blockquote:last-child')
  const selection = body.ownerDocument.getSelection()
  if (!quote || !selection?.isCollapsed || event.clientY < quote.getBoundingClientRect().top || hitsText(event)) return
  if (!quote.previousSibling) quote.insertAdjacentHTML('beforebegin', '<p><br></p>')
  selection.selectAllChildren(quote.previousSibling!)
  selection.collapseToEnd()
}
