const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === true;

function fill(parent: Node, value: unknown): void {
  if (typeof value === 'object' && value !== null) {
    for (const [name, member] of Object.entries(value)) addMember(parent, name, member);
  } else if (value !== undefined && value !== null) {
    parent.appendChild(ownerOf(parent).createTextNode(String(value)));
  }
}

function addMember(parent: Node, name: string, value: unknown): void {
  if (!Number.isNaN(Number(name))) return;
  if (name === '#text') {
    if (!isEmpty(value)) fill(parent, String(value));
  } else if (name.startsWith('@')) {
    (parent as Element).setAttribute(name.slice(1), String(value));
  } else {
    for (const entry of Array.isArray(value) ? value : [isEmpty(value) ? undefined : value]) {
      fill(parent.appendChild(ownerOf(parent).createElementNS(null, name)), entry);
    }
  }
}

const ownerOf = (node: Node): Document => node.ownerDocument ?? (node as Document);

/** Builds a document from a record; only a page has what it takes, not a worker. */
export function jsonToXmlDOM(record: object): XMLDocument {
  const result = document.implementation.createDocument(null, null);
  fill(result, record);
  return result;
}
