/**
 * Holds the English and German wording for finding, moving, packing and copying objects, one entry
 * per line split at the bar. Marks keep their numbers even when used alone: the question about
 * moving objects has only %3, the same number the destination has in "%1 Out Of %2 Located To %3",
 * where 4, 5 and A1 give "4 von 5 nach A1 gebracht". Spaces and colons count: "%1 copies of %2
 * created" occurs with and without a trailing space, and trimming would make the two English texts
 * identical. Two messages about unknown outcomes differ: one invites sending the list again, the
 * other asks to check first, so their translations must not be swapped.
 */
export default `
Object|Objekt
Object:|Objekt:
Search:|Suche:
Locate Item|Lagerplatz angeben
Move not confirmed by the office yet|Umlagerung vom Büro noch nicht bestätigt
Pack|Einpacken
Label|Etikett
Last Job|Letzter Auftrag
Contents / Action|Inhalt / Aktion
No Packing|Unverpackt
No Medium|Ohne Material
N.A|k. A.
No Objects|Keine Objekte
No Objects match the current search criteria|Kein Objekt passt zur Suche
No Objects are in the selected Location|An diesem Lagerplatz steht kein Objekt
No items match the current search criteria|Nichts passt zur Suche
This job has no objects.|Dieser Auftrag hat keine Objekte.
Objects in Location|Objekte am Lagerplatz
Object Information|Angaben zum Objekt
Location Information|Angaben zum Lagerplatz
Pallet Information|Angaben zur Palette
Artist|Künstler
Work Year|Entstehungsjahr
Part Of|Teil von
Client Ref|Kundenzeichen
Markings|Beschriftung
Artwork|Kunstwerk
Component|Bestandteil
Add Artwork|Kunstwerk hinzufügen
Add Component|Bestandteil hinzufügen
Add Casing|Behälter hinzufügen
Edit Object|Objekt bearbeiten
New Container|Neuer Behälter
Existing Container|Vorhandener Behälter
Pack Into Existing Container|In vorhandenen Behälter packen
Copy Artwork|Kunstwerk kopieren
Copies:|Kopien:
Create As Components|Als Bestandteile anlegen
Set New Location|Neuen Lagerplatz angeben
New Location|Neuer Lagerplatz
Set Location|Lagerplatz setzen
Clear Location|Lagerplatz leeren
Set Airline Pallet|Palette setzen
Clear List|Liste leeren
Invalid Location Entered|Diesen Lagerplatz gibt es nicht
Location Updated|Lagerplatz geändert
%1 Already In List|%1 steht schon in der Liste
Total Objects To Locate: %1|Objekte zum Einlagern: %1
Total Objects To Add To Location:%1|Objekte für den Lagerplatz: %1
%1 Out Of %2 Located To %3|%1 von %2 nach %3 gebracht
- Located|- eingelagert
- Cleared.|- ohne Lagerplatz
- Added To Pallet|- auf der Palette
- Removed From Pallet|- von der Palette genommen
%1 out of %2 located.|%1 von %2 eingelagert.
Are you sure you want to locate the objects to %3?|Die Objekte wirklich nach %3 bringen?
Do you wish to clear the objects list?|Soll die Liste geleert werden?
Scan or type an object, a container or a location.|Objekt, Behälter oder Lagerplatz scannen oder eintippen.
Scan or type the objects to move, and set where they go.|Objekte scannen oder eintippen und das Ziel angeben.
Scan or choose a location.|Lagerplatz scannen oder wählen.
Hand Search By|Von Hand durchsucht von
Object Container|Behälter des Objekts
Container Lookup|Behälter wählen
Container Information|Angaben zum Behälter
Error Packing Into Container. Please Try Again Later.|Das Einpacken hat nicht geklappt. Bitte versuchen Sie es später noch einmal.
The object is gone.|Das Objekt gibt es nicht mehr.
Container %1 not found|Behälter %1 nicht gefunden
Number of Copies must be between 1 and 10|Möglich sind 1 bis 10 Kopien
No Object Item Selected|Kein Objekt ausgewählt
Can only copy from Artworks|Nur Kunstwerke lassen sich kopieren
Invalid Copies|Ungültige Anzahl
Error Generating Copies. Please Try Again Later.|Die Kopien konnten nicht angelegt werden. Bitte versuchen Sie es später noch einmal.
%1 copies of %2 created|%1 Kopien von %2 angelegt
The office has not confirmed this. It is kept on this device and goes with the next sync.|Das Büro hat das nicht bestätigt. Es bleibt auf diesem Gerät und geht mit dem nächsten Abgleich hinaus.
Object Location Changed|Lagerplatz geändert
Unable to unpack object|Das Objekt lässt sich nicht auspacken
%1 object(s) unpacked|%1 Objekt(e) ausgepackt
Edit Object Case|Behälter bearbeiten
Selected Items Packed Into %1|Die Auswahl ist in %1 gepackt
New Container Added|Behälter angelegt
Please enter search text.|Bitte geben Sie einen Suchtext ein.
Reports|Berichte
The office did not answer. It is not known whether the objects were moved. Your list is still here: it is safe to send it again.|Das Büro hat nicht geantwortet. Ob die Objekte umgebucht wurden, ist unklar. Ihre Liste ist noch da: Sie können sie ohne Schaden noch einmal senden.
Are you sure you want to clear the Object List?|Die Liste der Objekte wirklich leeren?
Airline Pallet|Luftfrachtpalette
Set Pallet|Palette setzen
Clear List?|Liste leeren?
No Location Set|Kein Lagerplatz gesetzt
Nothing To Locate|Nichts einzulagern
Total Objects To Clear Location:%1|Objekte, deren Lagerplatz geleert wird: %1
Are you sure you want to clear out the location?|Den Lagerplatz wirklich leeren?
%1 Out Of %2 cleared.|%1 von %2 entfernt.
%1 out of %2 cleared from location.|%1 von %2 vom Lagerplatz entfernt.
Clear Pallet|Palette leeren
%1 Out Of %2 Added To Pallet %3|%1 von %2 auf Palette %3 gesetzt
%1 out of %2 added to Pallet.|%1 von %2 auf die Palette gesetzt.
Error Searching Barcode. Please Try Again Later.|Die Suche nach dem Barcode hat nicht geklappt. Bitte versuchen Sie es später noch einmal.
Error unpacking. Please Try Again Later.|Das Auspacken hat nicht geklappt. Bitte versuchen Sie es später noch einmal.
It is not known whether this was done: please check before you try again.|Ob es ausgeführt wurde, ist unklar: Bitte sehen Sie nach, bevor Sie es noch einmal versuchen.
No Items Found|Nichts gefunden
No Search Value Entered|Kein Suchtext eingegeben
Search Cancelled|Suche abgebrochen
Object is already packed. Please unpack first|Das Objekt ist schon verpackt. Bitte zuerst auspacken
Object %1 is already packed. Please unpack first|Objekt %1 ist schon verpackt. Bitte zuerst auspacken
Objects %1 are already packed. Please unpack first|Die Objekte %1 sind schon verpackt. Bitte zuerst auspacken
Object is already unpacked. Please pack first|Das Objekt ist schon ausgepackt. Bitte zuerst einpacken
Object %1 is already unpacked. Please pack first|Objekt %1 ist schon ausgepackt. Bitte zuerst einpacken
Objects %1 are already unpacked. Please pack first|Die Objekte %1 sind schon ausgepackt. Bitte zuerst einpacken
Case Assigned|Behälter zugewiesen
New Case Assigned|Neuer Behälter zugewiesen
Item(s) Unpacked|Ausgepackt
No Images Available|Keine Bilder
Do you wish to download the item image from Brantlow?|Möchten Sie das Bild von Brantlow laden?
Download Image?|Bild laden?
Object Label|Etikett des Objekts
Unselect All Items Before Locating Single Item|Heben Sie die Auswahl auf, bevor Sie ein einzelnes Stück einlagern
Last Used On|Zuletzt verwendet für
Last Used Date|Zuletzt verwendet am
Owner|Eigentümer
Marking|Beschriftung
Object dimensions:|Maße des Objekts:
Casing dimensions:|Maße des Behälters:
Area|Bereich
Area Code|Code des Bereichs
Seal %1|Siegel %1
Pallet|Palette
%1 copies of %2 created |%1 Kopien von %2 angelegt 
Ed|Aufl.
Barcode:|Barcode:
`;
